import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelRolesRoute() {
  return <NotAvailableYet title="Roles" />;
}

import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelCustomersRoute() {
  return <NotAvailableYet title="Customers" />;
}

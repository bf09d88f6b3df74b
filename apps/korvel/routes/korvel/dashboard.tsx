import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelDashboardRoute() {
  return <NotAvailableYet title="Dashboard" />;
}

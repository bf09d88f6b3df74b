import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function OperationsRoute() {
  return <NotAvailableYet title="Orders & Tables" />;
}

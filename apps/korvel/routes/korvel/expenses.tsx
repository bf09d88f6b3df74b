import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelExpensesRoute() {
  return <NotAvailableYet title="Expenses" />;
}

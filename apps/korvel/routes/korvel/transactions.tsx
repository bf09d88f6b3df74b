import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelTransactionsRoute() {
  return <NotAvailableYet title="Transactions" />;
}

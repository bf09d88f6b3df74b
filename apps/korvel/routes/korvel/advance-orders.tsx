import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelAdvanceOrdersRoute() {
  return <NotAvailableYet title="Advance Orders" />;
}

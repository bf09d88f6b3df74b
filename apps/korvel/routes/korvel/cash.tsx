import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelCashRoute() {
  return <NotAvailableYet title="Payment" />;
}

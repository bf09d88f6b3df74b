import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelCreditRoute() {
  return <NotAvailableYet title="Credit" />;
}

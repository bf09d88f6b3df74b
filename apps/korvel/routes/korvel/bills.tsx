import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelBillsRoute() {
  return <NotAvailableYet title="Bills" />;
}

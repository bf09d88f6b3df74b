import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelReceiptsRoute() {
  return <NotAvailableYet title="Files & Receipts" />;
}

import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelPurchaseOrdersRoute() {
  return <NotAvailableYet title="Purchase Orders" />;
}

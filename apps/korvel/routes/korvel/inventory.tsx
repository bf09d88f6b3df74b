import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelInventoryRoute() {
  return <NotAvailableYet title="Inventory" />;
}

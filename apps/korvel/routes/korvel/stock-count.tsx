import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelStockCountRoute() {
  return <NotAvailableYet title="Stock Count" />;
}

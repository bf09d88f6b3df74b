import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { StockCountScreen } from '@/apps/korvel/screens/inventory/StockCountScreen';

export default function KorvelStockCountRoute() {
  return <StockCountScreen role={useKorvelRole()} />;
}

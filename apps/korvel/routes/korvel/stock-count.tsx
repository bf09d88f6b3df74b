import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { StockCountScreen } from '@/apps/korvel/screens/inventory/StockCountScreen';

export default function KorvelStockCountRoute() {
  const { countId } = useLocalSearchParams<{ countId?: string }>();
  return <StockCountScreen key={countId} role={useKorvelRole()} countId={countId} />;
}

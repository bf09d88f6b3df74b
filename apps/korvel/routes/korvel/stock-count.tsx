import { useLocalSearchParams } from 'expo-router';
import { StockCountScreen } from '@/apps/korvel/screens/inventory/StockCountScreen';

export default function KorvelStockCountRoute() {
  const { countId } = useLocalSearchParams<{ countId?: string }>();
  return <StockCountScreen key={countId} countId={countId} />;
}

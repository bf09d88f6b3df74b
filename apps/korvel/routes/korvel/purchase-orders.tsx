import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PurchaseOrdersScreen } from '@/apps/korvel/screens/purchasing/PurchaseOrdersScreen';

export default function KorvelPurchaseOrdersRoute() {
  const { sources, add } = useLocalSearchParams<{ sources?: string; add?: string }>();
  return <PurchaseOrdersScreen role={useKorvelRole()} sources={sources} isAdding={add === '1'} />;
}

import { useLocalSearchParams } from 'expo-router';
import { PurchaseOrdersScreen } from '@/apps/korvel/screens/purchasing/PurchaseOrdersScreen';

export default function KorvelPurchaseOrdersRoute() {
  const { sources, add, tab, orderId } =
    useLocalSearchParams<Partial<Record<'sources' | 'add' | 'tab' | 'orderId', string>>>();
  return (
    <PurchaseOrdersScreen
      key={[sources, add, tab, orderId].join()}
      sources={sources}
      isAdding={add === '1'}
      initialTab={tab}
      orderId={orderId}
    />
  );
}

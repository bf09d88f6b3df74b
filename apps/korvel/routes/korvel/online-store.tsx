import { useLocalSearchParams } from 'expo-router';
import { OnlineStoreScreen } from '@/apps/korvel/screens/storefront/OnlineStoreScreen';

export default function KorvelOnlineRoute() {
  const { show } = useLocalSearchParams<{ show?: string }>();
  return <OnlineStoreScreen startTab={show === 'orders' ? 'Customer Orders' : undefined} />;
}

import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { OnlineStoreScreen } from '@/apps/korvel/screens/storefront/OnlineStoreScreen';

export default function KorvelOnlineRoute() {
  const { show } = useLocalSearchParams<{ show?: string }>();
  return (
    <OnlineStoreScreen role={useKorvelRole()} startTab={show === 'orders' ? 'Customer Orders' : undefined} />
  );
}

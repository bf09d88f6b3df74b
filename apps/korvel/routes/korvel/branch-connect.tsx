import { useLocalSearchParams } from 'expo-router';
import { OwnerPhoneConnectScreen } from '@/apps/korvel/screens/session/connect/OwnerPhoneConnectScreen';

export default function BranchConnectRoute() {
  const { pair, purpose } = useLocalSearchParams<{ pair?: string; purpose?: string }>();
  return <OwnerPhoneConnectScreen key={pair} pair={pair} purpose={purpose} />;
}

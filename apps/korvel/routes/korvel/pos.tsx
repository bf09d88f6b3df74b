import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';

export default function KorvelPosRoute() {
  const { parkedTab, workspace } = useLocalSearchParams<{ parkedTab?: string; workspace?: string }>();
  const opensOrders = parkedTab || workspace === 'tables';
  const sheet = parkedTab === 'advance' ? 'advanceOrders' : opensOrders && 'parked';
  return <PosShellScreen role={useKorvelRole()} initialSheet={sheet || undefined} />;
}

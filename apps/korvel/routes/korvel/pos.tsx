import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';

export default function KorvelPosRoute() {
  const { parkedTab } = useLocalSearchParams<{ parkedTab?: string }>();
  const sheet = parkedTab === 'advance' ? 'advanceOrders' : parkedTab && 'parked';
  return <PosShellScreen role={useKorvelRole()} initialSheet={sheet || undefined} />;
}

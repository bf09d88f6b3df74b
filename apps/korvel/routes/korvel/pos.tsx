import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { OrdersScreen } from '@/apps/korvel/screens/orders/OrdersScreen';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';

export default function KorvelPosRoute() {
  const role = useKorvelRole();
  const { parkedTab, workspace, statement } = useLocalSearchParams<{
    parkedTab?: string;
    workspace?: string;
    statement?: string;
  }>();
  return parkedTab || workspace === 'tables' || statement === '1' ? (
    <OrdersScreen key={parkedTab} role={role} initialTab={parkedTab} opensStatement={statement === '1'} />
  ) : (
    <PosShellScreen role={role} />
  );
}

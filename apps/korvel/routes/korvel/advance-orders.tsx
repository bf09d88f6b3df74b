import { Redirect, useLocalSearchParams } from 'expo-router';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { AdvanceOrdersScreen } from '@/apps/korvel/screens/catering/AdvanceOrdersScreen';
import { supportsAdvanceOrders } from '@/apps/korvel/services/editions/businessVerticals';

export default function KorvelAdvanceOrdersRoute() {
  const { vertical } = useBusinessWorkspace();
  const { orderId } = useLocalSearchParams<{ orderId?: string }>();
  if (!supportsAdvanceOrders(vertical.id)) return <Redirect href="/korvel/dashboard" />;
  return <AdvanceOrdersScreen key={orderId} orderId={orderId} />;
}

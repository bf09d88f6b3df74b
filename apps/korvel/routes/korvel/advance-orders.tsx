import { Redirect } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';
import { supportsAdvanceOrders } from '@/apps/korvel/services/editions/businessVerticals';

export default function KorvelAdvanceOrdersRoute() {
  const { vertical } = useBusinessWorkspace();
  const role = useKorvelRole();
  if (!supportsAdvanceOrders(vertical.id)) return <Redirect href="/korvel/dashboard" />;
  return <PosShellScreen role={role} initialSheet="advanceOrders" />;
}

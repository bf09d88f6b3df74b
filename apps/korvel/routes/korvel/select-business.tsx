import { useKnownKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { BusinessBranchSelectionScreen } from '@/apps/korvel/screens/workspace/SelectBusinessScreen';

export default function KorvelSelectBusinessRoute() {
  const role = useKnownKorvelRole();
  return role ? <BusinessBranchSelectionScreen role={role} /> : <KorvelLoadingScreen />;
}

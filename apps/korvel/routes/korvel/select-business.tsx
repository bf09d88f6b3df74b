import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { BusinessBranchSelectionScreen } from '@/apps/korvel/screens/workspace/SelectBusinessScreen';

export default function KorvelSelectBusinessRoute() {
  return <BusinessBranchSelectionScreen role={useKorvelRole()} />;
}

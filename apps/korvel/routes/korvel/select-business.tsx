import { BusinessBranchSelectionScreen } from '@/apps/korvel/screens/workspace/SelectBusinessScreen';

export default function KorvelSelectBusinessRoute() {
  return <BusinessBranchSelectionScreen />;
}

import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';

export default function KorvelPosRoute() {
  return <PosShellScreen role={useKorvelRole()} />;
}

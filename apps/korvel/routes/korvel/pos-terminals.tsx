import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PosTerminalsScreen } from '@/apps/korvel/screens/devices/PosTerminalsScreen';

export default function KorvelPosTerminalsRoute() {
  return <PosTerminalsScreen role={useKorvelRole()} />;
}

import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PosMonitoringScreen } from '@/apps/korvel/screens/monitoring/PosMonitoringScreen';

export default function KorvelPosMonitoringRoute() {
  return <PosMonitoringScreen role={useKorvelRole()} />;
}

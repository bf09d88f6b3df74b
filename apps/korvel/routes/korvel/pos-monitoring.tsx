import { PosMonitoringScreen } from '@/apps/korvel/screens/monitoring/PosMonitoringScreen';

export default function KorvelPosMonitoringRoute() {
  return <PosMonitoringScreen />;
}

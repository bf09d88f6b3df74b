import { PosTerminalsScreen } from '@/apps/korvel/screens/devices/PosTerminalsScreen';

export default function KorvelPosTerminalsRoute() {
  return <PosTerminalsScreen />;
}

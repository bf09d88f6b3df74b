import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { RiderDispatchScreen } from '@/apps/korvel/screens/riders/RiderDispatchScreen';

export default function RiderDispatchRoute() {
  return <RiderDispatchScreen role={useKorvelRole()} />;
}

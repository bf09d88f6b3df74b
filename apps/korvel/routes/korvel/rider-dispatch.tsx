import { RiderDispatchScreen } from '@/apps/korvel/screens/riders/RiderDispatchScreen';

export default function RiderDispatchRoute() {
  return <RiderDispatchScreen />;
}

import { MoreScreen } from '@/apps/mirevo/screens/MoreScreen';

export default function PlannerMoreRoute() {
  return <MoreScreen />;
}

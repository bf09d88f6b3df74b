import { PlannerScreen } from '@/apps/mirevo/screens/PlannerScreen';

export default function PlannerPlanRoute() {
  return <PlannerScreen />;
}

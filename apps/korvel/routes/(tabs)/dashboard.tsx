import { DashboardScreen } from '@/apps/mirevo/screens/DashboardScreen';

export default function PlannerDashboardRoute() {
  return <DashboardScreen />;
}

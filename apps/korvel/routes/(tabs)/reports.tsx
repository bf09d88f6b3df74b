import { ReportsScreen } from '@/apps/mirevo/screens/ReportsScreen';

export default function PlannerReportsRoute() {
  return <ReportsScreen />;
}

import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerDashboardRoute() {
  return <PageNotAvailableYet title="The planner" />;
}

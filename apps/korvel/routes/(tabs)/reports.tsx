import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerReportsRoute() {
  return <PageNotAvailableYet title="The planner’s reports" />;
}

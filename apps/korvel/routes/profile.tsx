import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerProfileRoute() {
  return <PageNotAvailableYet title="The planner’s profile" />;
}

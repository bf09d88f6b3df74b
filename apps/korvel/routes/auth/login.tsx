import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerLoginRoute() {
  return <PageNotAvailableYet title="The planner’s sign-in" />;
}

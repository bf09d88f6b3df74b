import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerSignupRoute() {
  return <PageNotAvailableYet title="The planner’s sign-up" />;
}

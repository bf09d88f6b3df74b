import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerReviewRoute() {
  return <PageNotAvailableYet title="The planner’s review" />;
}

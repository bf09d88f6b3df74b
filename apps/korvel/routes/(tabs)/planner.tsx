import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerPlanRoute() {
  return <PageNotAvailableYet title="The plan" />;
}

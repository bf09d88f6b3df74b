import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerMoreRoute() {
  return <PageNotAvailableYet title="More of the planner" />;
}

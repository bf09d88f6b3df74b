import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerAddRoute() {
  return <PageNotAvailableYet title="Adding to the planner" />;
}

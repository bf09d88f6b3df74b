import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerAccountsRoute() {
  return <PageNotAvailableYet title="The planner’s accounts" />;
}

import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerSettingsRoute() {
  return <PageNotAvailableYet title="The planner’s settings" />;
}

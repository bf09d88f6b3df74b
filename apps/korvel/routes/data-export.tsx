import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function DataExportRoute() {
  return <PageNotAvailableYet title="The planner’s data export" />;
}

import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function AppsRoute() {
  return <PageNotAvailableYet title="The apps catalogue" />;
}

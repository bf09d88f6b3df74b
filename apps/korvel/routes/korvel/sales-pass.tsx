import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function SalesPassRoute() {
  return <PageNotAvailableYet title="The sales pass" />;
}

import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function ZandoroRoute() {
  return <PageNotAvailableYet title="The family home" />;
}

import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PublicDistributionRoute() {
  return <PageNotAvailableYet title="This wholesale store" />;
}

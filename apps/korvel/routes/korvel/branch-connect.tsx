import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function BranchConnectRoute() {
  return <PageNotAvailableYet title="Connecting a branch device" />;
}

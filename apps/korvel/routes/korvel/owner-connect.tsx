import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function KorvelOwnerConnectRoute() {
  return <PageNotAvailableYet title="Connecting the owner’s phone" />;
}

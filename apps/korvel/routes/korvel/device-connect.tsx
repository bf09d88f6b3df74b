import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function KorvelDeviceConnectRoute() {
  return <PageNotAvailableYet title="Connecting a device" />;
}

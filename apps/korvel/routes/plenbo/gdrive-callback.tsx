import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlenboDriveCallbackRoute() {
  return <PageNotAvailableYet title="The Google Drive connection" />;
}

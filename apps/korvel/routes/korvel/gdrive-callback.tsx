import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function GoogleDriveCallbackRoute() {
  return <PageNotAvailableYet title="The Google Drive connection" />;
}

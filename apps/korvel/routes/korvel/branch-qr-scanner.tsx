import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function BranchQrScannerRoute() {
  return <PageNotAvailableYet title="The QR scanner" />;
}

import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function ViewBillRoute() {
  return <PageNotAvailableYet title="Viewing a bill" />;
}

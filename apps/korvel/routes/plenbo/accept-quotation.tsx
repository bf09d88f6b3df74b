import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function AcceptQuotationRoute() {
  return <PageNotAvailableYet title="Accepting a quotation" />;
}

import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function LoyaltyCheckRoute() {
  return <PageNotAvailableYet title="The customer card" />;
}

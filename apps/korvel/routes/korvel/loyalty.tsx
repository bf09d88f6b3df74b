import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelLoyaltyRoute() {
  return <NotAvailableYet title="Loyalty" />;
}

import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function SupplyTrailRoute() {
  return <NotAvailableYet />;
}

import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function RiderDispatchRoute() {
  return <NotAvailableYet />;
}

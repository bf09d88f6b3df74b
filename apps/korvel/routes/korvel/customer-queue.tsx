import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function CustomerQueueRoute() {
  return <NotAvailableYet />;
}

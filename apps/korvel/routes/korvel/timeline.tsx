import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelTimelineRoute() {
  return <NotAvailableYet title="Timeline Audit" />;
}

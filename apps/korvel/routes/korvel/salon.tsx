import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function BrelisRoute() {
  return <NotAvailableYet title="Services & Consumables" />;
}

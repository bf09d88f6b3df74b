import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function PreparationRoute() {
  return <NotAvailableYet title="Preparation Queue" />;
}

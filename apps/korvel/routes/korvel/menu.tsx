import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function MenuRoute() {
  return <NotAvailableYet title="Menu & Recipes" />;
}

import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelAccessoriesRoute() {
  return <NotAvailableYet title="Accessories" />;
}

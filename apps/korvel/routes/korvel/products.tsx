import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelProductsRoute() {
  return <NotAvailableYet title="Products" />;
}

import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, receive deliveries in your inventory: open a product and press Receive.',
  label: 'Go to the inventory',
  route: '/korvel/inventory',
};

export default function KorvelPurchaseOrdersRoute() {
  return <NotAvailableYet title="Purchase Orders" meanwhile={meanwhile} />;
}

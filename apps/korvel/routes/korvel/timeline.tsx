import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, sales, refunds and voids are under Sales, and each change of stock is in its product’s history.',
  label: 'Go to the sales',
  route: '/korvel/transactions',
};

export default function KorvelTimelineRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

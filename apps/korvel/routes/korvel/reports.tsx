import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, see what each day brought in, and how it was paid, under Sales.',
  label: 'Go to the sales',
  route: '/korvel/transactions',
};

export default function KorvelReportsRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

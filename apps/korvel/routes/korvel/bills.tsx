import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, record what you pay from the drawer as a Cash Out, with what it was for.',
  label: 'Go to the drawer',
  route: '/korvel/cash',
};

export default function KorvelBillsRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

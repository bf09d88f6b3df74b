import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, printers are under Accessories, how customers pay under Cashbox, and what staff may do under Roles.',
  label: 'Back to Home',
  route: '/korvel/dashboard',
};

export default function KorvelSettingsRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

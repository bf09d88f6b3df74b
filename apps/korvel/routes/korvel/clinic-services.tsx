import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, your services and their prices are among your products.',
  label: 'Go to the products',
  route: '/korvel/products',
};

export default function ClinicServicesRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

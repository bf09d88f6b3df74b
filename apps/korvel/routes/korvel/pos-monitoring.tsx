import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, see each sale as it comes in, and who made it, under Sales.',
  label: 'Go to the sales',
  route: '/korvel/transactions',
};

export default function KorvelPosMonitoringRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, the devices on which staff use a quick PIN are under Roles.',
  label: 'Go to the roles',
  route: '/korvel/roles',
};

export default function KorvelPosTerminalsRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

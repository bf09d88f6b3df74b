import { Redirect } from 'expo-router';
import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';

const atTheTill = {
  text: 'Until then, enter each order at the POS with the customer’s name, and park it until it is picked up.',
  label: 'Go to the POS',
  route: '/korvel/pos',
};
const underMembership = {
  text: 'Until then, see who is a member, and until when, under Membership.',
  label: 'Go to Membership',
  route: '/korvel/membership',
};

export default function OperationsRoute() {
  const { vertical } = useBusinessWorkspace();
  if (isFoodService(vertical.id)) {
    return <Redirect href="/korvel/pos?workspace=tables&parkedTab=unbilled" />;
  }
  if (vertical.id === 'laundry') {
    return <NotAvailableYet meanwhile={atTheTill} />;
  }
  if (vertical.id === 'fitness') {
    return <NotAvailableYet meanwhile={underMembership} />;
  }
  return <NotAvailableYet />;
}

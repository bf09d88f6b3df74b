import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import { openBills } from '@/apps/korvel/services/editions/shopMenu';

const meanwhile = {
  text: 'Until then, print a slip of each order for the kitchen. What is not paid yet is under Open bills.',
  label: 'Go to the open bills',
  route: openBills,
};

export default function PreparationRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

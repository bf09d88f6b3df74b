import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

const meanwhile = {
  text: 'Until then, print a slip of each order for the kitchen. What is not paid yet is under Open bills.',
  label: 'Go to the open bills',
  route: '/korvel/pos?workspace=tables&parkedTab=unbilled',
};

export default function PreparationRoute() {
  return <NotAvailableYet meanwhile={meanwhile} />;
}

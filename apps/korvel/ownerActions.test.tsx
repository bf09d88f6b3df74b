import { screen, waitFor } from '@testing-library/react-native';
import KorvelBillsRoute from '@/apps/korvel/routes/korvel/bills';
import KorvelCreditRoute from '@/apps/korvel/routes/korvel/credit';
import KorvelCustomersRoute from '@/apps/korvel/routes/korvel/customers';
import KorvelExpensesRoute from '@/apps/korvel/routes/korvel/expenses';
import { OWNER_ACTIONS } from '@/apps/korvel/screens/monitoring/featureList';
import { openScreen } from '@/apps/korvel/testing/openScreen';

test.each([
  ['+ Customer', KorvelCustomersRoute, 'Save customer'],
  ['+ Bill', KorvelBillsRoute, 'Save bill'],
  ['+ Expense', KorvelExpensesRoute, 'Save expense'],
  ['+ Utang', KorvelCreditRoute, 'Open account'],
])('an owner who watches from afar gets the form of "%s" at once', async (label, Page, save) => {
  const path = OWNER_ACTIONS.find((action) => action.label === label)?.route ?? '';
  await openScreen(<Page />, { path });
  await waitFor(() => screen.getByText(save));
});

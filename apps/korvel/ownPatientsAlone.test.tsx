import { waitFor } from '@testing-library/react-native';
import KorvelCustomersRoute from '@/apps/korvel/routes/korvel/customers';
import { openScreen } from '@/apps/korvel/testing/openScreen';

test.each([
  ['vertical_operator', '/korvel/clinic'],
  ['cashier', '/korvel/customers'],
] as const)('a clinic’s list of everybody sends a %s to %s', async (role, shown) => {
  const { path } = await openScreen(<KorvelCustomersRoute />, {
    path: '/korvel/customers',
    vertical: 'clinic',
    role,
  });
  await waitFor(() => expect(path()).toBe(shown));
});

import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { View } from 'react-native';
import { countCustomers } from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { NewCustomerForm } from './NewCustomerForm';

test('whose number it is on file is shown before somebody with another name is taken for them', async () => {
  const added = jest.fn();
  const { session } = await openScreen(<View />, { path: '/korvel/pos' });
  const branch = { businessId: session.businessId, branchId: session.branchId };
  await act(async () =>
    customerService.createCustomer({ ...branch, customerName: 'Alma', phone: '0917 555 0123' }),
  );
  screen.unmount();
  await openScreen(
    <NewCustomerForm {...branch} startName="Ben" onAdded={added} onCancel={() => undefined} />,
    {
      path: '/korvel/pos',
    },
  );
  const press = (name: string) => act(async () => fireEvent.press(screen.getByText(name)));
  fireEvent.changeText(screen.getByPlaceholderText('Contact number (optional)'), '+63 917 555 0123');
  await press('Add Customer');
  await waitFor(() => screen.getByText('Alma'));
  expect(added).not.toHaveBeenCalled();
  await press('No, somebody else');
  await waitFor(() => expect(added).toHaveBeenCalled());
  expect(added.mock.calls[0][0]).toMatchObject({ customerName: 'Ben' });
  expect(await countCustomers(branch)).toBe(2);
});

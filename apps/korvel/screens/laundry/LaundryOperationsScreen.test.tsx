import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { listLaundryServices } from '@/apps/korvel/services/laundry/laundryServiceList';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { LaundryOperationsScreen } from './LaundryOperationsScreen';

const branch = { businessId: 'test-business', branchId: 'test-branch' };
const press = async (text: string) => {
  await waitFor(() => screen.getByText(text));
  await act(async () => void fireEvent.press(screen.getByText(text)));
};
const type = async (label: string, text: string) => {
  await waitFor(() => screen.getByLabelText(label));
  await act(async () => void fireEvent.changeText(screen.getByLabelText(label), text));
};

test('the first load waits until its service has a detergent, which a new shop adds on the way', async () => {
  await openScreen(<LaundryOperationsScreen />, {
    path: '/korvel/operations?add=1',
    vertical: 'laundry',
  });
  await press('Add service');
  await type('Name', 'Wash and fold');
  await type('Price', '35');
  await press('Washing takes detergent off the stock: choose which next');
  await press('Save service');

  await type('Search and add consumable', 'Detergent');
  await press('Add "Detergent" to the stock');
  await press('Save product');
  await waitFor(() => screen.getByText('kg'));
  await type('Detergent lasts for', '100');
  await press('Save');
  await waitFor(() => screen.getByLabelText('Customer name'));
  expect(await listLaundryServices(branch)).toMatchObject([{ name: 'Wash and fold', usesSupplies: true }]);
});

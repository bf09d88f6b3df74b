import { act, fireEvent, screen } from '@testing-library/react-native';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { CustomerPickerSection } from './CustomerPickerSection';

const place = { businessId: 'shop', branchId: 'main' };
const nena: Customer = { id: 'c1', ...place, customerName: 'Aling Nena', phone: '0917' };

test('looks customers up at a pause in typing, and adds whoever is not on file', async () => {
  const list = jest.spyOn(customerService, 'listCustomers').mockResolvedValue([nena]);
  const create = jest.spyOn(customerService, 'findOrCreateCustomer').mockResolvedValue(nena);
  const onSelect = jest.fn();
  await openScreen(<CustomerPickerSection {...place} total={0} onSelect={onSelect} />, {
    path: '/korvel/pos',
  });
  jest.useFakeTimers();
  const type = async (text: string) => {
    fireEvent.changeText(screen.getByLabelText('Search by name or phone…'), text);
    await act(async () => jest.advanceTimersByTime(100));
  };
  fireEvent.press(screen.getByText('+ Add Customer'));
  for (const text of ['N', 'Ne', 'Nena']) await type(text);
  await act(async () => jest.advanceTimersByTime(280));
  expect(list.mock.calls.map(([{ query }]) => query)).toEqual(['Nena']);
  fireEvent.press(screen.getByText('Aling Nena'));
  expect(onSelect).toHaveBeenCalledWith(nena);

  list.mockResolvedValue([]);
  fireEvent.press(screen.getByText('+ Add Customer'));
  await type('Berto');
  await act(async () => jest.advanceTimersByTime(280));
  fireEvent.press(screen.getByText('+ Add "Berto" as new customer'));
  await act(async () => void fireEvent.press(screen.getByText('Add Customer')));
  expect(create).toHaveBeenCalledWith({ ...place, customerName: 'Berto' });
  expect(onSelect).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});

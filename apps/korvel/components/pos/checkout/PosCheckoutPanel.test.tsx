/*
 * These tests drive the checkout panel and the customer picker through what a cashier sees: they
 * press visible text and check which callbacks fire and with what. The open helper renders a
 * payable sale of 123.45, and each case changes only the props it is about. The picker is rendered
 * alone, with its two service calls replaced by spies and the clock faked.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import type { CartLine } from '@/apps/korvel/offline/pos/records';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { CustomerPickerSection } from './CustomerPickerSection';
import { PosCheckoutPanel, type PosCheckoutPanelProps } from './PosCheckoutPanel';

const place = { businessId: 'shop', branchId: 'main' };
const nena: Customer = { id: 'c1', ...place, customerName: 'Aling Nena', phone: '0917' };

/**
 * Properties in change are spread last, so they win over the defaults. The pay helper finds the
 * button by its full label, so a case that alters total or sets completing would no longer find
 * it.
 */
async function open(change: Partial<PosCheckoutPanelProps> = {}) {
  const onCheckout = jest.fn();
  const ignore = () => undefined;
  const props: PosCheckoutPanelProps = {
    ...place,
    cart: [{ catalogItemId: 'rice' } as CartLine],
    subtotal: 123.45,
    discountTotal: 0,
    serviceChargeTotal: 0,
    serviceChargeName: 'Service Charge',
    taxTotal: 0,
    taxName: 'VAT',
    taxInclusive: true,
    total: 123.45,
    onChangeDiscount: ignore,
    orderType: 'dine_in',
    onSelectOrderType: ignore,
    method: 'cash',
    onSelectMethod: ignore,
    enabledPaymentMethods: ['gcash', 'cash'],
    onCustomerChange: ignore,
    onDismissError: ignore,
    completing: false,
    onCheckout,
    onHoldSale: ignore,
    onClearCart: ignore,
    ...change,
  };
  render(<PosCheckoutPanel {...props} />);
  // Lets promises begun on mount settle inside act before the test goes on.
  await act(async () => undefined);
  const pay = () => fireEvent.press(screen.getByText('Complete Payment · ₱123.45'));
  return { onCheckout, pay };
}

test('takes cash once it reaches, and says what to give back', async () => {
  const { onCheckout, pay } = await open();
  // Pressed before any cash is entered, this must do nothing; the check after ₱100 covers both
  // presses.
  pay();
  fireEvent.press(screen.getByText('₱100'));
  expect(screen.getByText('Insufficient')).toBeTruthy();
  pay();
  expect(onCheckout).not.toHaveBeenCalled();
  fireEvent.press(screen.getByText('₱500'));
  // 500 − 123.45 = 376.55 to give back, while the callback below receives the 500 handed over.
  expect(screen.getByText('₱376.55')).toBeTruthy();
  pay();
  expect(onCheckout).toHaveBeenCalledWith(500);
});

// None of these pay by cash, so a missing cash amount cannot be what holds a case back. The last
// card number is a single blank, which must count as none.
test.each<[string, Partial<PosCheckoutPanelProps>, boolean]>([
  ['GCash', { method: 'gcash' }, true],
  ['an empty cart', { method: 'gcash', cart: [] }, false],
  ['utang of nobody', { method: 'utang' }, false],
  ['utang of a customer', { method: 'utang', selectedCustomer: nena }, true],
  ['a senior without a card', { method: 'gcash', discount: { type: 'senior', idNumber: ' ' } }, false],
])('completes or holds back: %s', async (_, change, completes) => {
  const { onCheckout, pay } = await open(change);
  pay();
  // Comparing the whole list of calls also catches a second call: a completed sale gives exactly
  // one, with the total as its amount.
  expect(onCheckout.mock.calls).toEqual(completes ? [[123.45]] : []);
});

test('looks customers up at a pause in typing, and adds whoever is not on file', async () => {
  jest.useFakeTimers();
  const list = jest.spyOn(customerService, 'listCustomers').mockResolvedValue([nena]);
  const create = jest.spyOn(customerService, 'findOrCreateCustomer').mockResolvedValue(nena);
  const onSelect = jest.fn();
  render(<CustomerPickerSection {...place} total={0} onSelect={onSelect} />);
  const type = async (text: string) => {
    fireEvent.changeText(screen.getByLabelText('Search by name or phone…'), text);
    // Steps of 100 ms are shorter than the picker's wait, so each new text must restart it. The
    // further 280 ms puts the last keystroke 380 ms back, and only "Nena" is looked up.
    await act(async () => jest.advanceTimersByTime(100));
  };
  fireEvent.press(screen.getByText('+ Add Customer'));
  for (const text of ['N', 'Ne', 'Nena']) await type(text);
  await act(async () => jest.advanceTimersByTime(280));
  expect(list.mock.calls.map(([{ query }]) => query)).toEqual(['Nena']);
  fireEvent.press(screen.getByText('Aling Nena'));
  expect(onSelect).toHaveBeenCalledWith(nena);

  // From here the lookup finds nobody, which brings up the offer to add the typed name.
  list.mockResolvedValue([]);
  fireEvent.press(screen.getByText('+ Add Customer'));
  await type('Berto');
  await act(async () => jest.advanceTimersByTime(280));
  fireEvent.press(screen.getByText('+ Add "Berto" as new customer'));
  await act(async () => void fireEvent.press(screen.getByText('Add Customer')));
  expect(create).toHaveBeenCalledWith({ ...place, customerName: 'Berto' });
  // Once for the customer picked from the list and once for the added one. The create spy also
  // answers with nena, so the count is what shows the second selection.
  expect(onSelect).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});

/*
 * Tests the customer picker of the till through what a cashier sees and presses. The first test
 * replaces the lookup and the creation of customers with spies and drives the clock by hand; the
 * last two save real records and let the services read them. Together they cover searching,
 * adding, the wording for a gym, the suggestions before typing, and the membership of a chosen
 * customer.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import type { CreditTransaction, Customer } from '@/apps/korvel/offline/customers/types';
import * as customerLists from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { CustomerPickerSection } from './CustomerPickerSection';

const place = { businessId: 'shop', branchId: 'main' };
const nena: Customer = { id: 'c1', ...place, customerName: 'Aling Nena', phone: '0917' };

test('looks customers up at a pause in typing, and adds whoever is not on file', async () => {
  const list = jest.spyOn(customerLists, 'listCustomers').mockResolvedValue([nena]);
  const create = jest.spyOn(customerService, 'findOrCreateCustomer').mockResolvedValue(nena);
  const onSelect = jest.fn();
  await openScreen(<CustomerPickerSection {...place} total={0} onSelect={onSelect} />, {
    path: '/korvel/pos',
  });
  // The clock is faked only after the screen has opened, so opening it still runs on real time.
  jest.useFakeTimers();
  // Each text is followed by 100 ms, shorter than the pause the picker waits for, so the next one
  // arrives before a lookup starts.
  const type = async (text: string) => {
    fireEvent.changeText(screen.getByLabelText('Search by name or phone…'), text);
    await act(async () => jest.advanceTimersByTime(100));
  };
  fireEvent.press(screen.getByText('+ Add Customer'));
  for (const text of ['N', 'Ne', 'Nena']) await type(text);
  // Together with the 100 ms from the last typing, this makes a pause of 380 ms, enough for the
  // lookup to run and its answer to be drawn.
  await act(async () => jest.advanceTimersByTime(280));
  // One query only: "N" and "Ne" were overtaken before their pause was over.
  expect(list.mock.calls.map(([{ query }]) => query)).toEqual(['Nena']);
  fireEvent.press(screen.getByText('Aling Nena'));
  expect(onSelect).toHaveBeenCalledWith(nena);

  // From here on nobody is found, so "Berto" can be offered as a new customer.
  list.mockResolvedValue([]);
  fireEvent.press(screen.getByText('+ Add Customer'));
  await type('Berto');
  await act(async () => jest.advanceTimersByTime(280));
  fireEvent.press(screen.getByText('+ Add "Berto" as new customer'));
  // The async act also waits for the creation to resolve, as onSelect is called only after it.
  await act(async () => void fireEvent.press(screen.getByText('Add Customer')));
  // Only the name and the place are passed on; no phone was typed, and none is made up.
  expect(create).toHaveBeenCalledWith({ ...place, customerName: 'Berto' });
  // Once for the customer found, once for the one just added.
  expect(onSelect).toHaveBeenCalledTimes(2);
  // Later tests wait with findByText and need the real clock again.
  jest.useRealTimers();
});

test('a gym adds a member, and no customer', async () => {
  const picker = <CustomerPickerSection {...place} total={0} onSelect={jest.fn()} />;
  // The same picker as before; only the vertical differs, and with it the wording.
  await openScreen(picker, { path: '/korvel/pos', vertical: 'fitness' });
  const press = (name: string) => act(async () => fireEvent.press(screen.getByText(name)));
  await press('Add member');
  fireEvent.changeText(screen.getByLabelText('Search by name or phone…'), 'Berto');
  await screen.findByText('Nobody here by that name or number.');
  await press('+ Add "Berto" as new member');
  // The form speaks of a member in both its heading and its button.
  expect(screen.getByText('New member')).toBeOnTheScreen();
  expect(screen.getByText('Add member')).toBeOnTheScreen();
});

test('who bought on utang last, or came on file just now, needs no typing', async () => {
  // Only Carla has a creation date, and it is later than every charge below. That she still comes
  // last shows that buying on utang outranks being new.
  await customers.save([
    { ...nena, updatedAt: '' },
    { ...nena, id: 'c2', customerName: 'Mang Berto', updatedAt: '' },
    { ...nena, id: 'c3', customerName: 'Carla', createdAt: '2026-12-24T01:00:00.000Z', updatedAt: '' },
  ]);
  const charge = { ...place, type: 'charge', amount: 20, creditAccountId: 'a', updatedAt: '' };
  // The position in the list gives both the id and the day: c1 is charged on the 20th, c2 on the
  // 21st, and c1 again on the 22nd.
  const charges = ['c1', 'c2', 'c1'].map((customerId, at) => ({
    ...charge,
    id: `${at}`,
    customerId,
    createdAt: `2026-12-2${at}T01:00:00.000Z`,
  }));
  await creditTransactions.save(charges as CreditTransaction[]);
  const names = async () =>
    (await customerLists.likelyCustomers(place, 4)).map(({ customerName }) => customerName);
  // Nena leads through her charge of the 22nd and appears once despite having two. Berto follows
  // with the 21st, then Carla, who has no charge.
  expect(await names()).toEqual(['Aling Nena', 'Mang Berto', 'Carla']);
  const onSelect = jest.fn();
  // With startsOpen the suggestions are there without pressing the add button first.
  const picker = <CustomerPickerSection {...place} startsOpen total={0} onSelect={onSelect} />;
  await openScreen(picker, { path: '/korvel/pos' });
  fireEvent.press(await screen.findByText('Mang Berto'));
  // Only the id is compared, as the stored record may carry more fields than the one saved above.
  expect(onSelect).toHaveBeenCalledWith(expect.objectContaining({ id: 'c2' }));
});

test('the till knows the holder of a member card, and what was promised to them', async () => {
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  const selected = { ...nena, ...branch, updatedAt: '' };
  const picker = <CustomerPickerSection {...branch} total={0} selected={selected} onSelect={jest.fn()} />;
  await openScreen(picker, { path: '/korvel/pos' });
  // Everything is saved after the screen has opened, so the membership can appear only if the
  // picker reads again once the records change.
  await act(async () => {
    await customers.save([selected]);
    const program = await rewardProgramService.saveProgram({
      ...branch,
      kind: 'membership',
      name: 'Suki Club',
      enabled: true,
      publicRegistrationEnabled: false,
      configuration: { benefits: ['10% off bread', 'First in line'] },
    });
    // Enrolling needs the program as saveProgram returns it, so the two can't run side by side.
    await rewardProgramService.enrollCustomer({ customerId: selected.id, program });
  });
  await screen.findByText('Suki Club');
  // getByText throws when nothing matches, so this line is a check in itself: both benefits must
  // stand in one text, in their configured order.
  screen.getByText('10% off bread · First in line');
});

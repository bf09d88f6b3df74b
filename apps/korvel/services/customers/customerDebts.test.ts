import { DEFAULT_REMINDER_PREFERENCES } from '@/apps/korvel/offline/notifications/notificationStores';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order, OrderDetails } from '@/apps/korvel/offline/orders/types';
import { stepTo } from '@/apps/korvel/offline/orders/visitStages';
import type { DatedCheckStatus } from '@/apps/korvel/offline/pos/types';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { setClock } from '@/apps/korvel/testing/clock';
import { creditService } from './creditService';
import { owedBy, totalsOwed } from './customerDebts';
import { customerService } from './customerService';
import { pageDebtors } from './debtors';
import { debtReminders } from './debtReminders';
import { utangReminders } from './utangReminders';

const branch = { businessId: 'shop', branchId: 'main' };
const owner = { userId: 'nena', ...branch, role: 'owner' as const };
const item = { seq: 1, at: '2026-08-14T02:00:00Z', deviceId: 'counter' };

type Made = Pick<Order, 'kind'> & Partial<Order> & { details?: Partial<OrderDetails> };

/** An order of Luz for ₱1,000, as ten pieces. */
const order = ({ details, changes = [], ...made }: Made): Order => ({
  ...branch,
  id: `${made.kind} ${JSON.stringify(details)}`,
  vertical: 'retail',
  number: 'ORD-1',
  resetEpoch: 0,
  createdAt: item.at,
  updatedAt: '',
  deviceId: 'counter',
  lines: [
    { ...item, id: 'line', catalogItemId: 'a', productId: 'a', name: 'A', quantity: 10, unitPrice: 100 },
  ],
  sends: [],
  payments: [],
  releases: [],
  turns: [],
  receipts: [],
  changes: [{ ...item, id: 'details', set: { customerId: 'luz', ...details } }, ...changes],
  ...made,
});
const paid = (amount: number, method = 'cash', lineIds?: string[], status?: DatedCheckStatus) => {
  const check = status && { bank: 'BPI', date: '2026-08-14', status };
  const tenders = [{ method, amount, check }];
  return [{ ...item, id: 'paid', amount, lineIds, tenders } as Order['payments'][number]];
};
const released = (quantity: number) => [{ ...item, id: 'released', quantities: { line: quantity } }];

beforeEach(async () => {
  setClock('2026-08-20T10:00:00+08:00');
  await enterWorkplace(owner);
});

test.each<[string, Made, Record<string, number>]>([
  ['a bag in the machine', { kind: 'laundry', details: { stage: 'washing' } }, {}],
  [
    'a bag that went home half paid',
    { kind: 'laundry', details: { stage: 'released' }, payments: paid(400) },
    { Laundry: 600 },
  ],
  [
    'a bag that was paid at the door',
    { kind: 'laundry', details: { stage: 'released', orderType: 'delivery' } },
    {},
  ],
  [
    'a delivery whose check came back',
    { kind: 'bill', details: { orderType: 'delivery' }, payments: paid(1000, 'check', ['line'], 'bounced') },
    { Orders: 1000 },
  ],
  [
    'a bag whose rest stands on utang',
    { kind: 'laundry', details: { stage: 'released' }, payments: paid(1000, 'utang', ['line']) },
    {},
  ],
  ['a guest who still eats', { kind: 'bill' }, {}],
  ['an order for Sunday', { kind: 'advance', details: { readyAt: '2026-08-23' }, payments: paid(300) }, {}],
  ['an order that was fetched', { kind: 'advance', releases: released(10) }, { 'Advance Orders': 1000 }],
  ['a party to come', { kind: 'catering', details: { eventDate: '2026-08-23' }, payments: paid(300) }, {}],
  [
    'a party that is over',
    { kind: 'catering', details: { eventDate: '2026-08-16' }, payments: paid(300) },
    { Catering: 700 },
  ],
  ['an inquiry of which nothing came', { kind: 'catering', details: { eventDate: '2026-08-16' } }, {}],
  ['an offer', { kind: 'quotation' }, {}],
  [
    'four of ten sacks, with a deposit',
    { kind: 'quotation', payments: paid(100), releases: released(4) },
    { Quotations: 300 },
  ],
  ['a receivable', { kind: 'receivable', details: { due: '2026-09-01' } }, { 'On account': 1000 }],
])('%s', async (_, made, expected) => {
  await orders.save([order(made)]);
  const { debts = [] } = (await owedBy(branch, ['luz'])).get('luz') ?? {};
  expect(Object.fromEntries(debts.map(({ part, amount }) => [part.label, amount]))).toEqual(expected);
});

test('utang, laundry and an account are one sum for whoever may see them, in the branch where they are owed', async () => {
  const { id: customerId } = await customerService.createCustomer({ ...branch, customerName: 'Luz' });
  const account = await creditService.openAccount({ ...branch, customerId, customerName: 'Luz' });
  await creditService.charge(account.id, 310, 'Bigas', undefined, { dueDate: '2026-08-25' });
  const elsewhere = { ...branch, branchId: 'far' };
  await orders.save([
    order({ kind: 'laundry', details: { customerId, stage: 'released' } }),
    order({ kind: 'receivable', details: { customerId, due: '2026-12-01' } }),
    { ...order({ kind: 'advance', details: { customerId }, releases: released(10) }), ...elsewhere },
  ]);
  const told = async () => {
    const { records } = await pageDebtors(branch, { after: null, limit: 5 });
    return records.map(({ customerName, total, dueDate, debts }) => [
      customerName,
      total,
      dueDate,
      debts.map(({ part }) => part.label).sort(),
    ]);
  };
  expect(await told()).toEqual([['Luz', 2310, '2026-08-14', ['Laundry', 'On account', 'Utang']]]);
  expect(await totalsOwed(branch)).toEqual({ owing: 1, owed: 2310, overdue: 1000, soon: 310 });
  const late = await pageDebtors({ ...branch, dueUntil: '2026-08-19' }, { after: null, limit: 5 });
  expect(late.records.map(({ total }) => total)).toEqual([1000]);
  // Nobody is refused rice because of their laundry.
  expect(await creditService.standingOf(branch, customerId)).toMatchObject({ balance: 310 });

  // A reminder of one debt says what they come to.
  const rights = ['credit.manage', 'pos.use'];
  const figures = async (schedule = DEFAULT_REMINDER_PREFERENCES) =>
    (await utangReminders.list(branch, schedule, rights)).map((notice) => notice.figures?.[0]?.value);
  expect(await figures({ ...DEFAULT_REMINDER_PREFERENCES, utangUpcomingDays: [5] })).toEqual(['₱1,310.00']);

  await creditService.recordPayment(account.id, 310);
  await expect(customerService.archiveCustomer(customerId, 'Moved')).rejects.toThrow('Luz still');
  await roleManagementService.setRoleActive('customer_service', true, branch);
  await enterWorkplace({ ...owner, userId: 'ana', role: 'customer_service' });
  expect(await told()).toEqual([['Luz', 1000, '2026-08-14', ['Laundry']]]);
});

test('the owner is reminded of a bag that went home unpaid, the next day and a week later', async () => {
  const { id: customerId } = await customerService.createCustomer({ ...branch, customerName: 'Luz' });
  await orders.save([order({ kind: 'laundry', details: { customerId, stage: 'released' } })]);
  const told = async (day: string) => {
    setClock(`${day}T10:00:00+08:00`);
    const lists = debtReminders.map((source) => source.list(branch, DEFAULT_REMINDER_PREFERENCES));
    return (await Promise.all(lists)).flat().map(({ message }) => message);
  };
  const reminder = [expect.stringContaining('Luz owes ₱1,000.00')];
  expect([await told('2026-08-14'), await told('2026-08-15'), await told('2026-08-16')]).toEqual([
    [],
    reminder,
    [],
  ]);
  expect(await told('2026-08-21')).toEqual(reminder);
});

test('a reminder of many unpaid visits opens the patients, and not the bill of one', async () => {
  const over = { ...item, id: 'over', ...stepTo('completed') };
  for (const customerName of ['Ana', 'Ben', 'Carl', 'Dina']) {
    const { id: customerId } = await customerService.createCustomer({ ...branch, customerName });
    await orders.save([order({ kind: 'clinic', details: { customerId, customerName }, changes: [over] })]);
  }
  setClock('2026-08-15T10:00:00+08:00');
  const lists = debtReminders.map((source) => source.list(branch, DEFAULT_REMINDER_PREFERENCES));
  expect((await Promise.all(lists)).flat()).toMatchObject([
    { title: '4 customers have still to pay', relatedRoute: '/korvel/clinic?patientId=&tab=billing' },
  ]);
});

test('the desk is reminded of a visit that nobody has charged, and no doctor of the patients of others', async () => {
  const { id: customerId } = await customerService.createCustomer({ ...branch, customerName: 'Luz' });
  const over = { ...item, id: 'over', ...stepTo('completed') };
  await orders.save([order({ kind: 'clinic', details: { customerId }, changes: [over] })]);
  setClock('2026-08-15T10:00:00+08:00');
  const told = async (role: 'customer_service' | 'vertical_operator') => {
    const rights = getKorvelPermissions(role);
    const sources = debtReminders.filter((source) => source.for.some((right) => rights.includes(right)));
    const lists = sources.map((source) => source.list(branch, DEFAULT_REMINDER_PREFERENCES, rights));
    return (await Promise.all(lists)).flat().length;
  };
  expect([await told('customer_service'), await told('vertical_operator')]).toEqual([1, 0]);
});

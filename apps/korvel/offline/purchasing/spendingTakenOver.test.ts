import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { forgetBusinessFile } from '@/apps/korvel/offline/store/businessFile';
import { keyValueStore } from '@/platform/storage/keyValueStore';

// This file brings expenses and bills along, and here they are to come to a business file that has none yet.
jest.mock('@/apps/korvel/offline/cash/lostApprovals', () => ({}));

const branch = { businessId: 'shop', branchId: 'main' };

test('what earlier versions knew of expenses and bills is there, with the shortages that were approved', async () => {
  const item = { postingStatus: 'pending', createdAt: '', notes: 'For the fish' };
  const approved = {
    ...branch,
    id: 'evening',
    status: 'approved',
    businessDate: '2026-03-02',
    createdAt: '2026-03-02T10:00:00Z',
    approvedAt: '2026-03-03T01:00:00Z',
    shift: {},
    coveredTransactions: [],
    varianceItems: [
      { ...item, id: 'a', type: 'expense', amount: 45, title: 'Yelo' },
      { ...item, id: 'b', type: 'bill', amount: 620, title: 'Water bill', entityName: 'Maynilad' },
      { ...item, id: 'c', type: 'customer_utang', amount: 20, title: 'Rice' },
    ],
  };
  await remittances.save([approved as unknown as Remittance]);
  const known = { ...branch, createdAt: '2026-02-01T01:00:00Z', updatedAt: '2026-02-01T01:00:00Z' };
  const fuel = {
    id: 'exp-1',
    amount: 350,
    categoryId: 'cat-1',
    categoryName: 'Fuel & Transport',
    date: '2026-02-01',
  };
  await keyValueStore.setItem(
    'korvel.expenses.v1',
    JSON.stringify({
      expenses: [{ ...known, ...fuel, description: 'Gas', paymentMethod: 'cash' }, { id: 'exp-2' }],
    }),
  );
  const rent = { id: 'bill-1', name: 'Rent', amount: 3500, dueDate: '2026-02-05', status: 'upcoming' };
  await keyValueStore.setItem(
    'korvel.bills.v1',
    JSON.stringify({ bills: [{ ...known, ...rent, category: 'Rent', isRecurring: false }] }),
  );

  const { bills, expenses }: typeof import('./spendingRecords') = require('./spendingRecords');
  const read = async () => [
    (await expenses.find(branch, { order: 'date' })).map(({ description, categoryId, amount, date }) => [
      ...[description, categoryId, amount, date],
    ]),
    (await bills.find(branch, { order: 'due' })).map(({ name, amount, paidAt }) => [name, amount, paidAt]),
  ];
  const all = [
    [
      ['Gas', 'fuel', 350, '2026-02-01'],
      ['Yelo', 'remittance-variance', 45, '2026-03-02'],
    ],
    [
      ['Rent', 3500, undefined],
      ['Maynilad', 620, '2026-03-03T01:00:00Z'],
    ],
  ];
  expect(await read()).toEqual(all);
  // An expense that is deleted then does not come back with the next start.
  await expenses.remove(
    branch,
    (await expenses.find(branch)).map(({ id }) => id),
  );
  forgetBusinessFile();
  expect(await read()).toEqual([[], all[1]]);
});

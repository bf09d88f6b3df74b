import { creditAccounts, creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { accountIdOf } from '@/apps/korvel/offline/customers/saleDebts';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { setClock } from '@/apps/korvel/testing/clock';
import { slowOf } from '@/apps/korvel/testing/slowOf';
import { businessDateIn } from '@/platform/values/businessDate';
import { owedBy, totalsOwed } from './customerDebts';
import { pageDebtors } from './debtors';

const branch = { businessId: 'shop', branchId: 'main' };
const COUNT = 20_000;
const STEP = 2000;
const accountOf = (id: number) => accountIdOf(branch, `customer-${id}`);

/** A bag that was handed out: one in a hundred was not paid. */
function bagOf(id: number, at: string): Order {
  const item = { seq: 1, at, deviceId: 'counter' };
  const line = { catalogItemId: 'wash', productId: 'wash', name: 'Wash', quantity: 1, unitPrice: 240 };
  const lists = { sends: [], releases: [], turns: [], receipts: [] };
  return {
    ...branch,
    ...lists,
    id: `bag-${id}`,
    kind: 'laundry',
    vertical: 'laundry',
    number: `LDY-${id}`,
    resetEpoch: 0,
    createdAt: at,
    updatedAt: '',
    deviceId: 'counter',
    lines: [{ ...item, ...line, id: `line-${id}` }],
    payments: id % 100 === 1 ? [] : [{ ...item, id: `paid-${id}`, amount: 240, tenders: [] }],
    changes: [{ ...item, id: `out-${id}`, set: { customerId: `customer-${id}`, stage: 'released' } }],
  };
}

test('of 20,000 who have bought on utang and had their laundry done, those who still owe are found and summed up at once', async () => {
  setClock('2026-08-20T10:00:00+08:00');
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const createdAt = new Date().toISOString();
  for (let from = 0; from < COUNT; from += STEP) {
    const numbers = Array.from({ length: STEP }, (_, index) => from + index);
    const of = (id: number) => ({ ...branch, customerId: `customer-${id}`, createdAt, updatedAt: '' });
    await customers.save(
      numbers.map((id) => ({ ...of(id), id: `customer-${id}`, customerName: `Luz ${id}` })),
    );
    await creditAccounts.save(
      numbers.map((id) => ({
        ...of(id),
        id: accountOf(id),
        creditLimit: 500,
        dueDate: businessDateIn(id === 50 ? -1 : 20),
      })),
    );
    // One in fifty has not paid.
    for (const type of ['charge', 'payment'] as const) {
      const paying = numbers.filter((id) => type === 'charge' || id % 50 > 0);
      const line = { type, amount: 10, description: 'Rice' };
      await creditTransactions.save(
        paying.map((id) => ({ ...of(id), ...line, id: `${type}-${id}`, creditAccountId: accountOf(id) })),
      );
    }
  }
  for (let from = 0; from < COUNT; from += STEP) {
    await orders.save(Array.from({ length: STEP }, (_, index) => bagOf(from + index, createdAt)));
  }
  const page = { after: null, limit: 50 };
  const found = await pageDebtors(branch, page);
  expect([found.records[0]?.customerName, found.records.length, found.next]).toEqual(['Luz 50', 50, '50']);
  expect(await totalsOwed(branch)).toEqual({ owing: 600, owed: 52_000, overdue: 10, soon: 48_000 });
  const ids = Array.from({ length: 50 }, (_, index) => `customer-${400 * index + 1}`);
  expect((await owedBy(branch, ids)).size).toBe(50);
  const asked = {
    'a page of customers': () => owedBy(branch, ids),
    totals: () => totalsOwed(branch),
    list: () => pageDebtors(branch, page),
    search: () => pageDebtors({ ...branch, search: 'luz 195', withAccounts: true }, page),
  };
  expect(await slowOf(asked, 20)).toEqual({});
});

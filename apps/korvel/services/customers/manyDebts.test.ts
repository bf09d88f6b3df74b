import { creditAccounts, creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { slowOf } from '@/apps/korvel/testing/slowOf';
import { businessDateIn } from '@/platform/values/businessDate';
import { creditService } from './creditService';

const branch = { businessId: 'shop', branchId: 'main' };
const COUNT = 20_000;
const STEP = 2000;

test('of 20,000 who have bought on utang, those who still owe are found and summed up at once', async () => {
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
        id: `account-${id}`,
        creditLimit: 500,
        dueDate: businessDateIn(id === 50 ? -1 : 20),
      })),
    );
    // One in fifty has not paid.
    for (const type of ['charge', 'payment'] as const) {
      const paying = numbers.filter((id) => type === 'charge' || id % 50 > 0);
      const line = { type, amount: 10, description: 'Rice' };
      await creditTransactions.save(
        paying.map((id) => ({ ...of(id), ...line, id: `${type}-${id}`, creditAccountId: `account-${id}` })),
      );
    }
  }
  const page = { after: null, limit: 50 };
  const owing = { ...branch, show: 'owing' } as const;
  const found = await creditService.pageAccounts(owing, page);
  expect([found.records[0]?.customerName, found.records.length, found.next]).toEqual(['Luz 50', 50, '50']);
  expect(await creditService.totals(branch)).toEqual({
    owing: 400,
    owed: 400_000,
    overdue: 1000,
    overdueAccounts: 1,
    soon: 0,
  });
  const asked = {
    totals: () => creditService.totals(branch),
    list: () => creditService.pageAccounts(owing, page),
    search: () => creditService.pageAccounts({ ...branch, search: 'luz 195' }, page),
  };
  expect(await slowOf(asked, 20)).toEqual({});
});

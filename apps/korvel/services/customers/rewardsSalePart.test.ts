import { loyaltyEntries } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { rewardsSalePart } from './rewardsSalePart';

const branch = { businessId: 'shop', branchId: 'main' };

test('a deposit earns no points before its goods are fetched, and takes none along when it goes back', async () => {
  const deposit = {
    ...{ ...branch, id: 'deposit', customerId: 'luz', total: 300, items: [], payments: [] },
    ...{ deviceId: 'another till', status: 'voided', advanceOrderPaymentKind: 'deposit' },
  } as unknown as SaleTransaction;
  await salesLedger.save([{ ...deposit, createdAt: '2026-12-24T00:00:00.000Z' }]);
  await writeTogether(async (together) => {
    await rewardsSalePart.sold(deposit, together, {});
    await rewardsSalePart.voided(deposit, together);
  });
  expect(await loyaltyEntries.count(branch)).toBe(0);
});

import { loyaltyEntries } from '@/apps/korvel/offline/customers/loyaltyLedger';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { rewardsSalePart } from './rewardsSalePart';

const branch = { businessId: 'shop', branchId: 'main' };

test('a deposit earns no points before its goods are fetched, and takes none along when it goes back', async () => {
  const deposit = {
    ...branch,
    id: 'deposit',
    customerId: 'luz',
    total: 300,
    items: [],
    payments: [],
    deviceId: 'another till',
    status: 'voided',
    advanceOrderPaymentKind: 'deposit',
  } as unknown as SaleTransaction;
  await salesLedger.save([{ ...deposit, createdAt: '2026-12-24T00:00:00.000Z' }]);
  await writeTogether(async (together) => {
    await rewardsSalePart.sold(deposit, together, {});
    await rewardsSalePart.voided(deposit, together);
  });
  expect(await loyaltyEntries.count(branch)).toBe(0);
});

test('guests who split a bill earn points each with their own part, and lose no others’ when one is voided', async () => {
  const ofBill = (id: string, customerId: string, total: number, more: Partial<SaleTransaction>) =>
    ({
      ...branch,
      id,
      customerId,
      total,
      items: [],
      payments: [],
      operationalOrderId: 'table 5',
      createdAt: '2026-12-24T00:00:00.000Z',
      status: 'completed',
      ...more,
    }) as unknown as SaleTransaction;
  const ana = ofBill('first', 'ana', 250, { advanceOrderPaymentKind: 'deposit' });
  const paid = { id: 'deposit', label: 'Deposit paid', amount: -250, isDeposit: true } as const;
  const ben = ofBill('last', 'ben', 150, { additionalCharges: [paid] });
  const pointsOf = async (customerId: string) =>
    (await loyaltyEntries.find(branch, { where: 'customer = ?', params: [customerId] })).reduce(
      (sum, { pointsDelta }) => sum + pointsDelta,
      0,
    );
  await salesLedger.save([ana, ben]);
  await writeTogether(async (together) => {
    await rewardsSalePart.sold(ana, together, {});
    await rewardsSalePart.sold(ben, together, {});
  });
  expect([await pointsOf('ana'), await pointsOf('ben')]).toEqual([2, 1]);
  const voided = { ...ana, status: 'voided' } as SaleTransaction;
  await salesLedger.save([voided]);
  await writeTogether(async (together) => rewardsSalePart.voided(voided, together));
  expect([await pointsOf('ana'), await pointsOf('ben')]).toEqual([0, 1]);
});

import { randomUUID } from 'node:crypto';
import { programEnrollments, rewardPrograms } from '@/apps/korvel/offline/customers/loyaltyLedger';
import { sumsOf } from '@/apps/korvel/offline/figures/figures';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { addMonths, calculateEarnedPoints, countQualifyingPunches } from './loyaltyRules';
import { loyaltyService } from './loyaltyService';
import { rewardsSalePart } from './rewardsSalePart';
import { rewardSale, takeBackRewards } from './saleRewards';

const branch = { businessId: randomUUID(), branchId: randomUUID() };
beforeEach(() => enterWorkplace({ userId: 'nena', ...branch, role: 'owner' }));

const balanceOf = async (customerId: string) =>
  (await loyaltyService.getBalance(branch.businessId, customerId)).balance;

test.each([
  [99.99, undefined, 0],
  [250, undefined, 2],
  [0.3, { spendAmount: 0.1, points: 1, currency: 'PHP' as const }, 3],
  [-5, { spendAmount: 0, points: 0, currency: 'PHP' as const }, 0],
])('%d pesos earn by full steps', (spend, rule, points) => {
  expect(calculateEarnedPoints(spend, rule)).toBe(points);
});

test('stamps are earned by what a card is about', () => {
  const lines = [
    { productId: 'cut', name: 'Haircut', itemKind: 'service', quantity: 3 },
    { productId: 'wax', name: 'Wax', sku: 'WAX-1', quantity: 2.7 },
    { productId: 'gum', name: 'Gum', quantity: 0.5 },
  ];
  const count = (configuration: Parameters<typeof countQualifyingPunches>[0]) =>
    countQualifyingPunches(configuration, lines);
  expect([
    count({ metric: 'visits' }),
    count({ metric: 'purchases' }),
    count({ metric: 'specific_service' }),
    count({ metric: 'specific_item', qualifyingReference: ' wax-1 ' }),
  ]).toEqual([1, 6, 3, 2]);
  expect([addMonths('2025-01-31', 1), addMonths('2024-01-31', 1)]).toEqual(['2025-03-03', '2024-03-02']);
});

test('points are spent and reversed once, and never more than there are', async () => {
  const customerId = randomUUID();
  const of = { ...branch, customerId };
  const earned = await loyaltyService.earnPoints({ ...of, spendAmount: 500 });
  await expect(loyaltyService.earnPoints({ ...of, spendAmount: 99 })).rejects.toThrow('does not earn');
  await expect(loyaltyService.redeemPoints({ ...of, points: 6 })).rejects.toThrow('enough loyalty points');
  const spent = await loyaltyService.redeemPoints({ ...of, points: 2 });
  const reverse = (loyaltyEntryId: string, reason = 'Wrong') =>
    loyaltyService.reverseEntry({ loyaltyEntryId, reason });
  await expect(reverse(earned.id)).rejects.toThrow('points negative');
  await expect(reverse(spent.id, ' ')).rejects.toThrow('Reason is required');
  const reversal = await reverse(spent.id);
  await expect(reverse(spent.id)).rejects.toThrow('already been reversed');
  await expect(reverse(reversal.id)).rejects.toThrow('reversal entry cannot');
  expect(await balanceOf(customerId)).toBe(5);
  // Reports add up as well: nothing was redeemed in the end.
  const sums = await sumsOf(branch, {}, ['points:']);
  expect([...sums].map(([part, { quantity }]) => [part, quantity]).sort()).toEqual([
    ['points:earned', 5],
    ['points:redeemed', 0],
  ]);
});

test('a sale brings points and stamps once; what comes back of it takes them along', async () => {
  const customerId = randomUUID();
  const program = { ...branch, enabled: true, publicRegistrationEnabled: false, updatedAt: '' };
  const stamps = { ...program, id: randomUUID(), kind: 'punch' as const, name: 'Stamps', configuration: {} };
  const points = {
    ...program,
    id: randomUUID(),
    kind: 'points' as const,
    name: 'Points',
    configuration: { spendAmount: 50, pointsEarned: 2 },
  };
  await rewardPrograms.save([stamps, points]);
  await programEnrollments.save([
    {
      ...branch,
      id: randomUUID(),
      customerId,
      programId: stamps.id,
      cardNumber: 'ZDR-1',
      status: 'active',
      joinedAt: '2026-01-01',
      updatedAt: '',
    },
  ]);
  const items = [
    { id: 'a', name: 'Eggs', qty: 2, price: 25, unit: 'pair', baseUnit: 'pc', baseQuantity: 4 },
    { id: 'd', name: 'Rice', qty: 2.5, price: 50, unit: 'kg', baseUnit: 'kg', baseQuantity: 2.5 },
    { id: 'e', name: 'Rice', qty: 1, price: 25, unit: 'sack', baseUnit: 'kg', baseQuantity: 50 },
    { id: 'b', productId: 'checkout-fee:deposit', name: 'Deposit paid', qty: 1, price: 0 },
    { id: 'c', name: 'Coffee', qty: 1, price: 0, claimCode: 'VAL-FULL' },
  ];
  const sale = {
    ...branch,
    id: 'tx-1',
    transactionNumber: 'TX-1',
    customerId,
    total: 200,
    status: 'completed',
    items,
    payments: [],
    createdAt: '2026-01-01',
    updatedAt: '',
  } as unknown as SaleTransaction;
  const held = async () => {
    const entries = await loyaltyService.listHistory({ ...branch, customerId });
    const stamped = entries.filter(({ programId }) => programId === stamps.id);
    return [await balanceOf(customerId), stamped.reduce((sum, { pointsDelta }) => sum + pointsDelta, 0)];
  };
  const becomes = async (change: Partial<SaleTransaction>, cause: string) => {
    await salesLedger.save([{ ...sale, ...change }]);
    const back = { saleId: sale.id, cause, amount: 60, reason: 'Wet' };
    await writeTogether((together) => takeBackRewards(branch, back, together));
    await writeTogether((together) => takeBackRewards(branch, back, together));
  };
  for (const _press of [1, 2]) await writeTogether((together) => rewardSale(sale, together));
  expect(await held()).toEqual([8, 56]);
  await becomes({ status: 'partially_refunded', refundedTotal: 60 }, 'refund-1');
  expect(await held()).toEqual([4, 56]);
  await becomes({ status: 'refunded', refundedTotal: 200 }, 'refund-2');
  expect(await held()).toEqual([0, 0]);
});

test('an order ahead brings the points of all that was paid for it, and loses them in step with its goods', async () => {
  const customerId = randomUUID();
  const deposit = { id: 'deposit', label: 'Deposit paid', amount: -300, isDeposit: true };
  const sale = {
    ...branch,
    id: 'tx-ahead',
    transactionNumber: 'TX-2',
    customerId,
    total: 700,
    advanceOrderPaymentKind: 'settlement',
    additionalCharges: [deposit, { id: 'delivery', label: 'Delivery', amount: 50 }],
    status: 'completed',
    items: [],
    payments: [],
    createdAt: '2026-01-01',
    updatedAt: '',
  } as unknown as SaleTransaction;
  await writeTogether((together) => rewardSale(sale, together));
  expect(await balanceOf(customerId)).toBe(10);
  const bringBack = async (change: Partial<SaleTransaction>, refund: Partial<TransactionRefund>) => {
    const back = { ...sale, ...change } as SaleTransaction;
    await salesLedger.save([back]);
    const half = { ...refund, reason: 'Wet', lineAllocations: [{ amount: 500 }] } as TransactionRefund;
    await writeTogether(async (together) => rewardsSalePart.returned(half, back, together));
  };
  await bringBack({ status: 'partially_refunded', refundedTotal: 500 }, { id: 'refund-3', amount: 500 });
  expect(await balanceOf(customerId)).toBe(5);
  // The receipt of the deposit gives back the rest.
  await bringBack({ status: 'refunded', refundedTotal: 700 }, { id: 'refund-4', amount: 200 });
  expect(await balanceOf(customerId)).toBe(0);
});

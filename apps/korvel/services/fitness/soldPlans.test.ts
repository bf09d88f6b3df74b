import { fitnessEntitlements, overdrawnMembers } from '@/apps/korvel/offline/fitness/entitlementRecords';
import { lastDay } from '@/apps/korvel/offline/fitness/planTime';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { listCustomers } from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { returnGoods, voidSale } from '@/apps/korvel/services/sales/takeBack';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { newUuid } from '@/platform/values/newUuid';
import { findGymMembers } from './fitnessEntitlements';
import { checkIn, updateFitnessEntitlement } from './gymDoor';
import { planOf } from './soldPlan';

const branch = { businessId: 'shop', branchId: 'main' };
const cashier = { userId: 'ana', ...branch, role: 'cashier' as const };

beforeEach(async () => {
  jest.useFakeTimers({
    now: Date.parse('2026-01-31T10:00:00+08:00'),
    doNotFake: ['setImmediate', 'nextTick'],
  });
  await enterWorkplace(cashier);
});
afterEach(() => jest.useRealTimers());

test.each([
  ['Monthly Membership', 'month', { kind: 'membership', unit: 'month' }],
  ['Personal Training, 10 sessions', 'package', { kind: 'trainer_session', uses: 10 }],
  ['Zumba 8 classes', '', { kind: 'class_pack', uses: 8 }],
  ['Zumba Class', 'session', undefined],
  ['Locker Rental', 'month', undefined],
])('%s lets somebody in as it says', (name, unit, plan) => {
  expect(planOf({ name, unit, itemKind: 'service' })).toEqual(plan);
});

test.each([
  ['2026-12-25', 'month', 1, '2027-01-24'],
  ['2026-01-31', 'month', 1, '2026-02-28'],
  ['2026-02-25', 'month', -1, '2026-01-24'],
  ['2026-12-25', 'month', 1.5, '2027-02-08'],
  ['2027-02-09', 'month', -0.5, '2027-01-23'],
  ['2026-01-01', 'year', 1, '2026-12-31'],
  ['2026-01-01', 'week', 2, '2026-01-14'],
])('from %s, %s × %d lasts until %s', (start, unit, count, until) => {
  expect(lastDay(start, unit, count)).toBe(until);
});

describe('a plan sold at the till', () => {
  const customerName = 'Jun Cruz';
  let sales = 0;
  async function sell(customerId: string, name: string, unit: string, qty = 1) {
    sales += 1;
    jest.advanceTimersByTime(60_000);
    const settlementKey = `settle:${sales}`;
    const { transaction } = await settleLocal({
      ...branch,
      sessionContext: cashier,
      businessVertical: 'fitness',
      idempotencyKey: settlementKey,
      customerId,
      customerName,
      items: [
        {
          catalogItemId: name,
          productId: name,
          name,
          unit,
          price: 1000,
          qty,
          itemKind: 'service',
          inventoryPolicy: 'none',
        },
      ],
      payments: [{ method: 'cash', amount: 1000 * qty }],
      subtotal: 1000 * qty,
      discountTotal: 0,
      taxTotal: 0,
      total: 1000 * qty,
      tenderContext: { settlementKey, online: false, receiptPrefix: 'OR' },
    });
    return transaction;
  }
  const giveBack = (sale: SaleTransaction, quantity: number) =>
    returnGoods(
      sale,
      {
        quantities: { [sale.items[0]?.id ?? '']: quantity },
        reason: 'Moves away',
        restock: false,
      },
      approvedBy('Nena'),
    );
  const members = async () =>
    (await findGymMembers(branch, 'jun'))
      .map(({ startsAt, expiresAt, remainingUses, refusal = 'may enter' }) =>
        [startsAt, expiresAt ?? remainingUses, refusal].join(' '),
      )
      .sort();
  let jun = '';
  beforeEach(async () => {
    const known = await listCustomers({ ...branch, query: customerName });
    for (const { id } of known) await customerService.deleteCustomer(id);
    jun = (await customerService.createCustomer({ ...branch, customerName })).id;
  });

  test('opens the door, renewed early it loses no day, and given back it opens none', async () => {
    const first = await sell(jun, 'Monthly Membership', 'month');
    const second = await sell(jun, 'Monthly Membership', 'month', 2);
    expect(await members()).toEqual(['2026-01-31 2026-02-28 may enter', '2026-03-01 2026-04-30 not_started']);
    // An earlier version has written the plan down so.
    const [, last] = await fitnessEntitlements.find(branch, { order: 'expires' });
    if (last) await fitnessEntitlements.save([{ ...last, sold: undefined }]);
    await giveBack(second, 1);
    await voidSale(first, 'Wrong member', approvedBy('Owner'));
    // Nobody waits outside for a month that was taken back.
    expect(await members()).toEqual(['2026-01-31 2026-02-28 cancelled', '2026-01-31 2026-02-28 may enter']);

    const pack = await sell(jun, 'Boxing 10 sessions', 'package');
    expect(await members()).toContain('2026-01-31 10 may enter');
    await voidSale(pack, 'Wrong member', approvedBy('Owner'));
    const [{ id: entitlementId = '' } = {}] = await findGymMembers(branch, 'boxing');
    for (const action of ['freeze', 'resume'] as const) {
      await updateFitnessEntitlement({ ...branch, entitlementId, action });
    }
    expect(await members()).toContain('2026-01-31 0 cancelled');
  });

  test('renewed after all of it went back, it begins with nothing, and today', async () => {
    await sell(jun, 'Monthly Membership', 'month');
    const early = await sell(jun, 'Monthly Membership', 'month');
    const pack = await sell(jun, 'Boxing 10 sessions', 'package');
    const [boxing] = await findGymMembers(branch, 'boxing');
    await checkIn({ ...branch, entitlementId: boxing?.id ?? '' });
    for (const sale of [early, pack]) await voidSale(sale, 'Wrong member', approvedBy('Owner'));
    jest.advanceTimersByTime(86_400_000);
    const cancelled = (await findGymMembers(branch, 'jun')).filter(({ refusal }) => refusal === 'cancelled');
    for (const { id: entitlementId, kind } of cancelled) {
      const bought = kind === 'membership' ? { renewUntil: '2026-03-03' } : { uses: 10 };
      await updateFitnessEntitlement({ ...branch, entitlementId, action: 'renew', ...bought });
    }
    expect(await members()).toEqual([
      '2026-01-31 2026-02-28 may enter',
      '2026-02-01 10 may enter',
      '2026-02-01 2026-03-03 may enter',
    ]);
  });

  test('gives each of two desks that were apart its own time, and stays frozen when a part of it goes back', async () => {
    await sell(jun, 'Monthly Membership', 'month', 2);
    const [here] = await fitnessEntitlements.find(branch);
    if (!here) throw new Error('Nothing was sold.');
    // The other desk had not heard of it.
    await fitnessEntitlements.save([{ ...here, id: newUuid(), createdAt: '2026-01-31T04:00:00.000Z' }]);
    expect(await members()).toEqual(['2026-01-31 2026-03-30 may enter', '2026-03-31 2026-05-30 not_started']);

    const weeks = await sell(jun, 'Weekly Pass', 'week', 3);
    const [{ id: entitlementId = '' } = {}] = await findGymMembers(branch, 'weekly');
    await updateFitnessEntitlement({ ...branch, entitlementId, action: 'freeze' });
    await giveBack(weeks, 1);
    expect(await members()).toContain('2026-01-31 2026-02-13 frozen');
  });

  test('a month begins when the week before it is over, and a month of something else today', async () => {
    await sell(jun, 'Weekly Pass', 'week');
    await sell(jun, 'Monthly Membership', 'month');
    await sell(jun, 'Boxing Monthly', 'month');
    expect(await members()).toEqual([
      '2026-01-31 2026-02-06 may enter',
      '2026-01-31 2026-02-28 may enter',
      '2026-02-07 2026-03-06 not_started',
    ]);
  });

  test('whoever got all of their money back in two halves owes no visit', async () => {
    const pack = await sell(jun, 'Boxing 10 sessions', 'package');
    const [{ id: entitlementId = '' } = {}] = await findGymMembers(branch, 'boxing');
    await checkIn({ ...branch, entitlementId });
    const { transaction: half } = await giveBack(pack, 0.5);
    expect(await members()).toEqual(['2026-01-31 4 may enter']);
    await giveBack(half, 0.5);
    expect(await members()).toEqual([expect.stringContaining('cancelled')]);
    expect(await overdrawnMembers(branch)).toEqual([]);
  });
});

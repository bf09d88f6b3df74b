import { customerService } from '@/apps/korvel/services/customers/customerService';
import { returnGoods, voidSale } from '@/apps/korvel/services/sales/takeBack';
import { transactionService } from '@/apps/korvel/services/sales/transactionService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { findGymMembers } from './fitnessEntitlements';
import { updateFitnessEntitlement } from './gymDoor';
import { lastDay, planOf } from './soldPlan';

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
  ['2026-01-01', 'year', 1, '2026-12-31'],
  ['2026-01-01', 'week', 2, '2026-01-14'],
])('from %s, %s × %i lasts until %s', (start, unit, count, until) => {
  expect(lastDay(start, unit, count)).toBe(until);
});

test('a plan sold at the till opens the door, renewed early it loses no day, and given back it opens none', async () => {
  const { id: customerId } = await customerService.createCustomer({ ...branch, customerName: 'Jun Cruz' });
  let sales = 0;
  const sell = async (name: string, unit: string, qty = 1) => {
    sales += 1;
    const settlementKey = `settle:${sales}`;
    const { transaction } = await transactionService.settleLocal({
      ...{ ...branch, sessionContext: cashier, businessVertical: 'fitness', idempotencyKey: settlementKey },
      ...{ customerId, customerName: 'Jun Cruz' },
      items: [
        {
          ...{ catalogItemId: name, productId: name, name, unit, price: 1000, qty },
          ...{ itemKind: 'service', inventoryPolicy: 'none' },
        },
      ],
      payments: [{ method: 'cash', amount: 1000 * qty }],
      ...{ subtotal: 1000 * qty, discountTotal: 0, taxTotal: 0, total: 1000 * qty },
      tenderContext: { settlementKey, online: false, receiptPrefix: 'OR' },
    });
    return transaction;
  };
  const members = async () =>
    (await findGymMembers(branch, 'jun'))
      .map(({ startsAt, expiresAt, remainingUses, refusal = 'may enter' }) =>
        [startsAt, expiresAt ?? remainingUses, refusal].join(' '),
      )
      .sort();
  const first = await sell('Monthly Membership', 'month');
  const second = await sell('Monthly Membership', 'month', 2);
  expect(await members()).toEqual(['2026-01-31 2026-02-28 may enter', '2026-03-01 2026-04-30 not_started']);
  const [line = ''] = second.items.map(({ id }) => id);
  await returnGoods(second, { quantities: { [line]: 1 }, reason: 'Moves away', restock: false });
  await voidSale(first, 'Wrong member', 'Owner');
  expect(await members()).toEqual(['2026-01-31 2026-02-28 cancelled', '2026-03-01 2026-03-31 not_started']);

  const pack = await sell('Boxing 10 sessions', 'package');
  expect(await members()).toContain('2026-01-31 10 may enter');
  await voidSale(pack, 'Wrong member', 'Owner');
  const [{ id: entitlementId = '' } = {}] = await findGymMembers(branch, 'boxing');
  for (const action of ['freeze', 'resume'] as const) {
    await updateFitnessEntitlement({ ...branch, entitlementId, action });
  }
  expect(await members()).toContain('2026-01-31 10 cancelled');
});

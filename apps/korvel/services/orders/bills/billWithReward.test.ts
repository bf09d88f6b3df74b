/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { WRONG_PAYMENT } from '@/apps/korvel/offline/sales/chargedAgain';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/services/orders/operationalOrder') as typeof import('@/apps/korvel/services/orders/operationalOrder')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('./openBills') as typeof import('./openBills')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('./settleCart') as typeof import('./settleCart')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
});

test('guests who eat first pay with a reward: it is used up with their bill, also without a network, and not for a payment that fails', async () => {
  const business = await openTestBusiness({ load, vertical: 'resto' });
  const { cloud, session, openTill } = business;
  const { businessId, branchId } = session;
  const place = { businessId, branchId, businessVertical: 'resto' as const };
  const till = await openTill();
  const { own } = till;
  const luz = randomUUID();
  await cloud.sql(
    `insert into korvel_loyalty_entries (id, business_id, branch_id, customer_id, action, points_delta, reason, created_at)
     values ('${randomUUID()}', '${businessId}', '${branchId}', '${luz}', 'earned', 60, 'Sold', now())`,
  );
  const claim = async (code: string) => {
    await cloud.sql(
      `insert into korvel_reward_claims
         (business_id, branch_id, customer_id, reward_name, reward_type, claim_code, status, requirement, expires_at, snapshot)
       values ('${businessId}', '${branchId}', '${luz}', '₱20 off', 'discount', '${code}', 'pending', 20,
         now() + interval '30 minutes', '{"discountAmount": 20}')`,
    );
    return code;
  };
  const points = async () =>
    (
      await cloud.sql<{ left: number }>(
        `select sum(points_delta)::int as left from korvel_loyalty_entries where customer_id = '${luz}'`,
      )
    )[0]?.left;
  const productId = randomUUID();
  const halo: PosProduct = {
    id: productId,
    productId,
    name: 'Halo-halo',
    price: 100,
    status: 'available',
    unit: 'cup',
    itemKind: 'menu_item',
    inventoryPolicy: 'none',
  };
  const cartWith = (claimCode: string, at = own) => {
    const cart = at.createPosCart(businessId);
    cart.addProduct(halo);
    cart.setCharge({
      id: claimCode,
      label: '₱20 off',
      amount: -20,
      receiptVisibility: 'line_item',
      claimCode,
    });
    return cart;
  };
  const eatFirst = { paymentFlow: 'pay_on_bill_out', sends: true } as const;
  const payBill = async (orderId = '') => {
    const bill = await own.verticalPosService.getOrder({ ...place, orderId });
    const cart = own.createPosCart(businessId);
    if (bill) cart.resumeOperationalOrder(bill);
    return own.settleCart(cart, { payments: [{ method: 'cash', amount: 80 }], tendered: 80 }, place);
  };

  const first = await own.saveOpenBill(cartWith(await claim('VAL-FIRST')), place, eatFirst);
  expect(await points()).toBe(40);

  const code = await claim('VAL-OFFLINE');
  till.setOnline(false);
  const second = await own.saveOpenBill(cartWith(code), place, eatFirst);
  expect(second?.lines.map(({ status }) => status)).toContain('sent');
  till.setOnline(true);
  await until(async () => (await points()) === 20);

  // The guests ate for longer than a code holds.
  await cloud.sql(`update korvel_reward_claims set expires_at = now() - interval '1 hour'`);
  const sale = await payBill(first?.id);
  expect([sale?.total, (await payBill(second?.id))?.total]).toEqual([80, 80]);
  if (sale) await own.voidSale(sale, 'Customer request', approvedBy('Owner'));
  await until(async () => (await points()) === 40);

  const third = cartWith(await claim('VAL-THIRD'));
  const card = { method: 'gift_card', amount: 80, referenceNumber: 'NO-SUCH-CARD' } as const;
  await expect(own.settleCart(third, { payments: [card], tendered: 80 }, place)).rejects.toThrow(
    'no such code',
  );
  expect(await points()).toBe(40);

  // This reward is used up before the sale fails: another attempt still has it, or its bill, and a customer who leaves
  // gets the points back.
  const fourth = cartWith(await claim('VAL-FOURTH'));
  const paid = { payments: [{ method: 'cash' as const, amount: 80 }], tendered: 80 };
  const owes = { payments: [{ method: 'utang' as const, amount: 80 }], tendered: 0 };
  for (const _ of [1, 2]) {
    await expect(own.settleCart(fourth, owes, place)).rejects.toThrow();
    expect(await points()).toBe(20);
  }
  const parked = await own.saveOpenBill(fourth, place, eatFirst);
  expect(await points()).toBe(20);
  await own.verticalPosService.cancelOrder({ ...place, orderId: parked?.id ?? '', reason: 'Left' });
  await until(async () => (await points()) === 40);

  await expect(own.settleCart(cartWith(await claim('VAL-FIFTH')), owes, place)).rejects.toThrow();
  expect(await points()).toBe(20);
  // The app is closed before anybody pays for something else.
  await business.closeTills();
  const { own: later } = await business.openTill(till);
  const next = later.createPosCart(businessId);
  next.addProduct({ ...halo, price: 80 });
  await later.settleCart(next, paid, place);
  await until(async () => (await points()) === 40);

  // Charged again, the guests still have the halo-halo and its reward.
  const entered = await later.settleCart(cartWith(await claim('VAL-SIXTH'), later), paid, place);
  expect(await points()).toBe(20);
  const orderId = entered?.operationalOrderId ?? '';
  const isThere = async (found: string) => (await cloud.sql(`select from ${found}`)).length > 0;
  await until(() => isThere(`korvel_orders where id = '${orderId}'`));
  if (entered) await later.voidSale(entered, WRONG_PAYMENT, approvedBy('Owner'));
  await until(() => isThere(`korvel_transactions where local_id = '${entered?.id}' and status = 'voided'`));
  const bill = await later.verticalPosService.getOrder({ ...place, orderId });
  const again = later.createPosCart(businessId);
  if (bill) again.resumeOperationalOrder(bill);
  const right = await later.settleCart(again, paid, place);
  expect([right?.total, await points()]).toEqual([80, 20]);
  if (right) await later.voidSale(right, 'Customer request', approvedBy('Owner'));
  await until(async () => (await points()) === 40);
  expect(await cloud.sql('select record from korvel_to_look_at')).toEqual([]);
  await business.end();
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('./openBills') as typeof import('./openBills')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('./settleCart') as typeof import('./settleCart')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
});
type Till = TestTill<ReturnType<typeof load>>;

const flow = { paymentFlow: 'pay_on_bill_out', sends: true } as const;
const cash = (amount: number): ReadyPayment => ({ payments: [{ method: 'cash', amount }], tendered: amount });

test('a table orders at one till, again at another, and pays once: whatever the network does, and back when it is voided', async () => {
  const business = await openTestBusiness({ load, vertical: 'resto' });
  const { businessId, branchId } = business.session;
  const place = { businessId, branchId, businessVertical: 'resto' as const };
  const [counter, waiter] = [await business.openTill(), await business.openTill()];
  const productId = randomUUID();
  const halo: PosProduct = {
    id: productId,
    productId,
    name: 'Halo-halo',
    price: 100,
    status: 'available',
    unit: 'cup',
    itemKind: 'menu_item',
    inventoryPolicy: 'direct',
  };
  const stock = { businessId, branchId, productId, type: 'purchase' as const, quantityDelta: 10 };
  await counter.own.recordStock([{ ...stock, sourceId: 'delivery' }]);
  const left = async ({ own }: Till) => (await own.levelsOf(place, [{ productId }]))[0]?.quantity;
  const bills = async ({ own }: Till) => (await own.findOpenOrders(place)).map(operationalOrderOf);
  await until(async () => (await left(waiter)) === 10);

  const order = async (till: Till) => {
    const cart = till.own.createPosCart(businessId);
    const [bill] = await bills(till);
    if (bill) cart.resumeOperationalOrder(bill);
    cart.addProduct(halo);
    return cart;
  };
  await waiter.own.saveOpenBill(await order(waiter), place, flow);
  await until(async () => (await bills(counter)).length === 1 && (await left(counter)) === 9);

  // Both take it up while nobody hears the other.
  waiter.setOnline(false);
  const atCounter = await order(counter);
  await waiter.own.saveOpenBill(await order(waiter), place, flow);
  await counter.own.saveOpenBill(atCounter, place, flow);
  waiter.setOnline(true);
  for (const till of [counter, waiter]) {
    await until(async () => (await left(till)) === 7 && (await bills(till))[0]?.lines?.length === 3);
  }

  // A discount that is taken off again is off at every till.
  for (const discount of [{ type: 'manual', kind: 'fixed', amount: 50 } as const, undefined]) {
    const [open] = await bills(counter);
    const changed = counter.own.createPosCart(businessId);
    if (open) changed.resumeOperationalOrder(open);
    changed.setDiscount(discount);
    await counter.own.saveOpenBill(changed, place, flow);
    await until(async () => Boolean((await bills(waiter))[0]?.discount) === Boolean(discount));
  }

  // A cart that has not heard of the last dish may not pay without it.
  const [bill] = await bills(counter);
  const cart = counter.own.createPosCart(businessId);
  if (bill) cart.resumeOperationalOrder({ ...bill, lines: bill.lines.slice(1) });
  await expect(counter.own.settleCart(cart, cash(200), place)).rejects.toThrow('Another device has added');
  if (bill) cart.followOperationalOrder(bill);
  const late = waiter.own.createPosCart(businessId);
  if (bill) late.resumeOperationalOrder(bill);
  const sale = await counter.own.settleCart(cart, cash(300), place);
  expect(sale).toMatchObject({ total: 300, operationalOrderNumber: bill?.orderNumber });
  await until(async () => (await bills(waiter)).length === 0);
  await until(async () => (await waiter.own.salesLedger.count(place)) === 1);
  // The waiter had the payment open all the while, and is told that the bill was paid.
  await expect(waiter.own.settleCart(late, cash(300), place)).rejects.toThrow(
    `paid at another till, on receipt ${sale?.receiptNumber}`,
  );
  expect(await Promise.all([counter, waiter].map(left))).toEqual([7, 7]);

  // The waiter brings one more while the counter takes the money: that one is owed, once, on every till.
  await waiter.own.saveOpenBill(await order(waiter), place, flow);
  await until(async () => (await bills(counter)).length === 1);
  waiter.setOnline(false);
  await waiter.own.saveOpenBill(await order(waiter), place, flow);
  const two = await counter.own.settleCart(await order(counter), cash(200), place);
  waiter.setOnline(true);
  const owed = async (till: Till) =>
    (await bills(till)).map(({ balanceDue, lines }) => [
      balanceDue,
      lines.filter(({ paidBy }) => !paidBy).length,
    ]);
  for (const till of [counter, waiter]) {
    await until(async () => JSON.stringify(await owed(till)) === '[[100,1]]' && (await left(till)) === 4);
  }
  // The second receipt is taken back: the dish that is on none stays ordered.
  if (two) await counter.own.voidSale(two, 'Customer request', approvedBy('Owner'));
  for (const till of [counter, waiter]) {
    await until(async () => (await bills(till))[0]?.balanceDue === 100 && (await left(till)) === 6);
  }
  const rest = counter.own.createPosCart(businessId);
  const [restBill] = await bills(counter);
  if (restBill) rest.resumeOperationalOrder(restBill);
  await counter.own.settleCart(rest, cash(100), place);
  await until(async () => (await bills(waiter)).length === 0);

  const [paid] = await waiter.own.salesLedger.find(place, { order: 'created_at', limit: 1 });
  if (paid) await waiter.own.voidSale(paid, 'Wrong item', approvedBy('Owner'));
  for (const till of [counter, waiter]) await until(async () => (await left(till)) === 9);

  // Paid before it is cooked. A kitchen's display reads no receipts.
  const ahead = counter.own.createPosCart(businessId);
  ahead.addProduct(halo);
  ahead.setServing({ tableLabel: '5' });
  const receipt = await counter.own.settleCart(ahead, cash(100), place);
  expect(receipt?.note).toBe('Table 5');
  const { cashierName, sourceDeviceLabel } = receipt ?? {};
  const ref = { ...place, orderId: receipt?.operationalOrderId ?? '' };
  expect(await counter.own.verticalPosService.getOrder(ref)).toMatchObject({
    cashierName,
    sourceDeviceLabel,
  });
  await business.end();
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { overpaidText } from '@/apps/korvel/services/orders/orderPayments';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/store/waitingRows') as typeof import('@/apps/korvel/offline/store/waitingRows')),
  ...(require('@/apps/korvel/services/orders/rows/orderRows') as typeof import('@/apps/korvel/services/orders/rows/orderRows')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('@/apps/korvel/services/sales/salesHistory') as typeof import('@/apps/korvel/services/sales/salesHistory')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
  ...(require('@/apps/korvel/services/sales/saleLists') as typeof import('@/apps/korvel/services/sales/saleLists')),
  ...(require('./openBills') as typeof import('./openBills')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('./settleCart') as typeof import('./settleCart')),
});

test('a bill that two tills were paid for, neither hearing of the other, is two sales everywhere until one is voided', async () => {
  const business = await openTestBusiness({ load, vertical: 'cafe' });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const place = { ...branch, businessVertical: 'cafe' as const };
  const tills = [await business.openTill(), await business.openTill()] as const;
  const [{ own }] = tills;
  const productId = randomUUID();
  const lomi: PosProduct = {
    id: productId,
    productId,
    name: 'Lomi',
    price: 100,
    status: 'available',
    unit: 'pc',
    itemKind: 'menu_item',
    inventoryPolicy: 'direct',
  };
  await own.recordStock([{ ...branch, productId, type: 'initial_stock', quantityDelta: 10 }]);
  const seat = async (guests = 1) => {
    const table = own.createPosCart(businessId);
    for (let guest = 0; guest < guests; guest += 1) table.addProduct(lomi);
    const saved = await own.saveOpenBill(table, place, { paymentFlow: 'pay_on_bill_out', sends: true });
    return { ...branch, orderId: saved?.id ?? '' };
  };
  const tables = [await seat(), await seat()] as const;
  const [ref, next] = tables;
  const pair = await seat(2);
  for (const till of tills) {
    await until(async () => (await till.own.verticalPosService.getOrder(pair))?.status === 'sent');
  }

  for (const till of tills) till.setOnline(false);
  const charge = async (till: (typeof tills)[number], table: typeof ref) => {
    const cart = till.own.createPosCart(businessId);
    const bill = await till.own.verticalPosService.getOrder(table);
    if (bill) cart.resumeOperationalOrder(bill);
    const { due: amount } = cart.view();
    const given = { payments: [{ method: 'cash' as const, amount }], tendered: amount + 400 };
    return till.own.settleCart(cart, given, place);
  };
  for (const till of tills) {
    for (const table of tables) expect(await charge(till, table)).toMatchObject({ total: 100 });
  }
  // One of two guests has left without eating, and only the waiter knows.
  const forTwo = await charge(tills[0], pair);
  const waiter = tills[1].own.verticalPosService;
  const [lineId = ''] = (await waiter.getOrder(pair))?.lines.map(({ id }) => id) ?? [];
  await waiter.cancelOrderLine({ ...pair, lineId, reason: 'Left' });
  for (const till of tills) till.setOnline(true);
  const revenue = async (till: (typeof tills)[number]) => (await till.own.summaryOfDay(branch)).totalRevenue;
  for (const till of tills) {
    await until(async () => (await revenue(till)) === 600);
    await until(async () => (await till.own.waitingHealth('sales')).pendingCount === 0);
  }

  // One of the two sales is voided: what the guest has eaten does not come back with it.
  const { records } = await own.pageSales(branch);
  // "I gave five hundred" holds at both counters.
  expect(records.map(({ changeGiven }) => changeGiven)).toEqual(records.map(() => 400));
  const salesOf = ({ orderId }: typeof ref) =>
    records.filter(({ operationalOrderId }) => operationalOrderId === orderId);
  const [extra, other] = salesOf(ref);
  // The bill goes up apart from the sales.
  await until(async () => (await own.verticalPosService.getOrder(ref))?.overpaid === 100);
  const twice = await own.verticalPosService.getOrder(ref);
  expect(twice).toMatchObject({ isOpen: false });
  const isToldAt = async (till: (typeof tills)[number]) =>
    (await till.own.listOverpaidHere(branch)).some(({ id }) => id === ref.orderId);
  for (const till of tills) await until(() => isToldAt(till));
  expect(twice && overpaidText(twice)).toMatch('Give it back by voiding a receipt,');
  expect(await own.findHistoryEntry(branch, extra?.id ?? '')).toMatchObject({
    paidAgain: other?.receiptNumber,
  });
  if (extra) await own.voidSale(extra, 'Duplicate transaction', approvedBy('Owner'));
  // The second payment may also go back by a refund, and is no discount then.
  const [again, once] = salesOf(next);
  const [dish] = again?.items ?? [];
  if (again && dish) {
    await own.returnGoods(
      again,
      { quantities: { [dish.id]: 1 }, reason: 'Paid twice', restock: false },
      approvedBy('Nena'),
    );
  }
  await until(async () => (await own.verticalPosService.getOrder(pair))?.overpaid === 100);
  // Each till tells of what it took itself.
  const told = await Promise.all(tills.map((till) => till.own.listOverpaidHere(branch)));
  expect(told.map((rows) => rows.some(({ id }) => id === pair.orderId))).toEqual([true, false]);
  const forNobody = await own.verticalPosService.getOrder(pair);
  expect(forNobody && overpaidText(forNobody)).toMatch('Refund what was called off on its receipt.');
  const uneaten = forTwo?.items.find(({ cartLineId }) => cartLineId === lineId);
  if (forTwo && uneaten) {
    await own.returnGoods(
      forTwo,
      { quantities: { [uneaten.id]: 1 }, reason: 'Left', restock: false },
      approvedBy('Nena'),
    );
  }
  for (const table of [next, pair]) {
    expect(await own.verticalPosService.getOrder(table)).toMatchObject({ isOpen: false, overpaid: 0 });
  }
  expect((await own.findHistoryEntry(branch, once?.id ?? ''))?.paidAgain).toBeUndefined();
  for (const till of tills) {
    await until(async () => (await revenue(till)) === 300);
    await until(async () => (await till.own.levelsOf(branch, [{ productId }]))[0]?.quantity === 7);
  }
  // Another cashier holds the other receipt, and wants to void that sale for the same reason.
  const { receiptNumber: wrong } = extra ?? {};
  if (other) {
    await expect(own.voidSale(other, 'Duplicate transaction', approvedBy('Owner'), wrong)).rejects.toThrow(
      `Receipt ${wrong}`,
    );
  }
  await business.end();
});

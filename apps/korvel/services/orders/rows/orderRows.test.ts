/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';
import { slowOf } from '@/apps/korvel/testing/slowOf';

const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/orders/orderRecords') as typeof import('@/apps/korvel/offline/orders/orderRecords')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/services/orders/bills/openBills') as typeof import('@/apps/korvel/services/orders/bills/openBills')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('@/apps/korvel/services/orders/bills/settleCart') as typeof import('@/apps/korvel/services/orders/bills/settleCart')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
  ...(require('@/apps/korvel/services/orders/bills/payPart') as typeof import('@/apps/korvel/services/orders/bills/payPart')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('../preparationTickets') as typeof import('../preparationTickets')),
  ...(require('../reviseOrder') as typeof import('../reviseOrder')),
  ...(require('../verticalPosService') as typeof import('../verticalPosService')),
  ...(require('./orderRows') as typeof import('./orderRows')),
  ...(require('./rowActs') as typeof import('./rowActs')),
});
type Till = TestTill<ReturnType<typeof load>>;

const cash = (amount: number): ReadyPayment => ({ payments: [{ method: 'cash', amount }], tendered: amount });
const flow = { paymentFlow: 'pay_on_bill_out', sends: true } as const;

/** A dish whose stock is not counted, unless `inventoryPolicy` says so. */
const dish = (
  name: string,
  price: number,
  inventoryPolicy: PosProduct['inventoryPolicy'] = 'none',
): PosProduct => {
  const id = randomUUID();
  const fixed = { status: 'available', unit: 'pc', itemKind: 'menu_item' } as const;
  return { id, productId: id, name, price, inventoryPolicy, ...fixed };
};

async function openResto() {
  const business = await openTestBusiness({ load, vertical: 'resto' });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const place = { ...branch, businessVertical: 'resto' as const };
  /** On a busy machine, a till that has to ask the cloud who works there may not know it yet. */
  async function openTill() {
    const till = await business.openTill();
    await till.own.enterWorkplace({ ...business.session, businessVertical: 'resto' });
    return till;
  }
  const serve = async ({ own }: Till, ...dishes: PosProduct[]) => {
    const table = own.createPosCart(businessId);
    for (const each of dishes) table.addProduct(each, true);
    const bill = await own.saveOpenBill(table, place, flow);
    return { ...branch, orderId: bill?.id ?? '' };
  };
  return { business, branch, place, openTill, serve };
}

test('four guests share a bill at two tills, one of them a senior: nothing is owed, and money taken twice is found', async () => {
  const { business, branch, place, openTill, serve } = await openResto();
  const [counter, waiter] = [await openTill(), await openTill()];
  const lechon = dish('Lechon', 1000);
  const ref = await serve(counter, lechon);
  const balance = async ({ own }: Till) => (await own.verticalPosService.getOrder(ref))?.balanceDue;
  await until(async () => (await balance(waiter)) === 1000);

  const pay = ({ own }: Till, key: string, share: number, isSenior = false) => {
    const discount = isSenior ? { type: 'senior' as const, rate: 20, idNumber: 'OSCA-1' } : undefined;
    return own.payPart(ref, { share, discount, key, payment: cash(isSenior ? share * 0.8 : share) }, place);
  };
  expect(await pay(waiter, 'senior', 250, true)).toMatchObject({ total: 200, discountTotal: 50 });
  await until(async () => (await balance(counter)) === 750);
  await pay(counter, 'second', 250);
  expect(await pay(counter, 'second', 250)).toMatchObject({ replayed: true });
  const before = await counter.own.salesLedger.count(branch);
  await expect(pay(counter, 'all', 600)).rejects.toThrow('Only ₱500.00 is still owed');
  expect(await counter.own.salesLedger.count(branch)).toBe(before);
  await until(async () => (await balance(waiter)) === 500);

  // The waiter is offline: both tills take what is left.
  waiter.setOnline(false);
  await pay(waiter, 'third', 250);
  await pay(counter, 'third too', 250);
  const rest = counter.own.createPosCart(branch.businessId);
  const bill = await counter.own.verticalPosService.getOrder(ref);
  if (bill) rest.resumeOperationalOrder(bill);
  expect(await counter.own.settleCart(rest, cash(250), place)).toMatchObject({
    total: 250,
    items: [{ name: 'Lechon' }, { lineTotal: -750 }],
  });
  waiter.setOnline(true);
  for (const { own } of [counter, waiter]) {
    await until(async () => (await own.listOverpaid(branch))[0]?.overpaid === 250);
    expect(await own.listOpenRows(branch)).toEqual([]);
  }

  // A guest who gets their part back owes it again. The table is not called off with it.
  const other = await serve(counter, lechon);
  const part = { share: 400, key: 'part', payment: cash(400) };
  const sale = await counter.own.payPart(other, part, place);
  await counter.own.voidSale(sale, 'Wrong item', approvedBy('Owner'));
  expect(await counter.own.listOpenRows(branch)).toMatchObject([{ balance: 1000, status: 'open' }]);
  await business.end();
});

test('a bill is changed while the kitchen cooks, paid, sent again and voided: one bill, and every dish is back', async () => {
  const { business, branch, place, openTill, serve } = await openResto();
  const till = await openTill();
  const { own } = till;
  const [adobo, rice, halo] = [
    dish('Adobo', 100, 'direct'),
    dish('Kanin', 20, 'direct'),
    dish('Halo-halo', 80, 'direct'),
  ];
  const left = async () => (await own.levelsOf(branch, [adobo, rice, halo])).map((level) => level?.quantity);
  await own.recordStock(
    [adobo, rice, halo].map(({ productId }) => ({
      ...branch,
      productId,
      type: 'initial_stock' as const,
      quantityDelta: 10,
    })),
  );
  const ref = await serve(till, adobo, adobo, adobo, rice);
  expect(await left()).toEqual([7, 9, 10]);

  async function revise(change: (cart: ReturnType<typeof own.createPosCart>) => void, of = ref) {
    const cart = own.createPosCart(branch.businessId);
    const bill = await own.verticalPosService.getOrder(of);
    if (bill) cart.resumeOperationalOrder(own.toRevise(bill));
    change(cart);
    const view = cart.view();
    const { cart: lines, takenUp: before } = view;
    return own.reviseOrder({
      ...of,
      cart: lines,
      before,
      details: { tableLabel: '7' },
      reason: 'Guests left',
    });
  }
  const keyOf = (cart: ReturnType<typeof own.createPosCart>, { name }: PosProduct) =>
    cart.view().cart.find((line) => line.name === name)?.cartLineId ?? '';
  await revise((cart) => {
    cart.updateQty(keyOf(cart, adobo), 2);
    cart.updateQty(keyOf(cart, rice), 3);
    cart.addProduct(halo);
  });
  expect(await left()).toEqual([8, 7, 9]);
  const [row] = await own.listOpenRows(branch);
  expect(row).toMatchObject({ balance: 340, tableLabel: '7', itemCount: 6, prepStatus: 'sent' });

  const cart = own.createPosCart(branch.businessId);
  const bill = await own.verticalPosService.getOrder(ref);
  if (bill) cart.resumeOperationalOrder(bill);
  await own.settleCart(cart, cash(340), place);
  const page = (tab: 'settled' | 'voided') => own.pageOrderRows(branch, { tab }, null);
  const [paid] = (await page('settled')).records;
  expect(paid).toMatchObject({ source: 'sale', tableLabel: '7', itemCount: 6 });
  // Two letters are too few for the index: the sales themselves are searched.
  expect((await own.pageOrderRows(branch, { tab: 'settled', search: 'zq' }, null)).records).toEqual([]);
  if (paid) await own.sendRowToKitchen(branch, paid);
  const returned = paid && own.sendRowToKitchen(branch, { ...paid, status: 'refunded' });
  await expect(returned).rejects.toThrow('stay out of the kitchen queue');
  expect(await own.orders.count(branch)).toBe(1);
  expect(await own.listOpenRows(branch)).toEqual([]);

  // One row refuses, and the others don't wait for it.
  await serve(till, rice);
  const open = await own.listOpenRows(branch);
  const rows = [...(paid ? [paid, paid] : []), ...open];
  const failed = await own.voidRows(branch, rows, 'Wrong item', approvedBy('Owner'));
  expect(failed).toMatchObject([{ row: { id: paid?.id }, message: expect.stringContaining('voided') }]);
  expect((await page('voided')).records.map(({ source }) => source)).toEqual(['bill', 'sale']);
  expect(await left()).toEqual([10, 10, 10]);

  // The bill is saved also where the stock can't give all of it, and says what the kitchen has yet to hear.
  const last = await serve(till, rice);
  const revised = await revise((cart) => cart.updateQty(keyOf(cart, rice), 50), last);
  expect(revised).toMatchObject({ notSent: expect.stringContaining('Kanin'), order: { total: 1000 } });
  await business.end();
});

test('50,000 orders open, are searched and counted as fast as 50, and all of them can be read for a file', async () => {
  const { business, branch, openTill, serve } = await openResto();
  const till = await openTill();
  const { own } = till;
  const ref = await serve(till, dish('Lugaw', 50));
  const [order] = await own.orders.find(branch, { where: 'id = ?', params: [ref.orderId] });
  if (!order) throw new Error('No order');
  const copy = (index: number): Order => ({
    ...order,
    id: `copy-${index}`,
    createdAt: new Date(Date.parse(order.createdAt) - index * 60_000).toISOString(),
    changes: [
      ...order.changes,
      {
        id: `n${index}`,
        seq: 90,
        at: order.createdAt,
        deviceId: 'd',
        set: { customerName: `Suki ${index}` },
      },
      ...(index % 2
        ? [{ id: `v${index}`, seq: 91, at: order.createdAt, deviceId: 'd', set: { stage: 'cancelled' } }]
        : []),
    ],
  });
  const filters = [{ tab: 'unbilled' }, { tab: 'unbilled', search: 'suki 48' }, { tab: 'voided' }] as const;
  const put = (from: number, to: number) =>
    own.orders.options &&
    writeAll(
      own,
      Array.from({ length: to - from }, (_, index) => copy(from + index)),
    );
  await put(0, 50_000);
  for (const filter of filters) {
    const asked = {
      page: () => own.pageOrderRows(branch, filter, null),
      count: () => own.countOrderRows(branch, filter),
    };
    expect([filter, await slowOf(asked, 30)]).toEqual([filter, {}]);
  }
  let read = 0;
  for (let after: string | null = null; ; ) {
    const page: Awaited<ReturnType<typeof own.pageOrderRows>> = await own.pageOrderRows(
      branch,
      { tab: 'unbilled' },
      after,
      500,
    );
    read += page.records.length;
    after = page.next;
    if (after === null) break;
  }
  expect(read).toBe(25_001);
  await business.end();
}, 240_000);

async function writeAll({ orders }: Till['own'], records: readonly Order[]) {
  const { writeTogether } =
    require('@/apps/korvel/offline/store/businessFile') as typeof import('@/apps/korvel/offline/store/businessFile');
  for (let at = 0; at < records.length; at += 2000) {
    await writeTogether((all) =>
      orders.sync.write(
        records.slice(at, at + 2000).map((record) => ({ record, base: null })),
        all,
      ),
    );
  }
}

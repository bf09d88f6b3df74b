/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('./advanceOrderRules') as typeof import('./advanceOrderRules')),
  ...(require('./advanceOrderService') as typeof import('./advanceOrderService')),
  ...(require('./logAdvanceOrder') as typeof import('./logAdvanceOrder')),
  ...(require('@/apps/korvel/offline/orders/orderRecords') as typeof import('@/apps/korvel/offline/orders/orderRecords')),
  ...(require('./preparationTickets') as typeof import('./preparationTickets')),
  ...(require('./dispatchDueOrders') as typeof import('./dispatchDueOrders')),
  ...(require('./verticalPosService') as typeof import('./verticalPosService')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('./bills/settleCart') as typeof import('./bills/settleCart')),
  ...(require('@/apps/korvel/services/workspace/businessProfile') as typeof import('@/apps/korvel/services/workspace/businessProfile')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
});
type Till = TestTill<ReturnType<typeof load>>;

const cash = (amount: number): ReadyPayment => ({ payments: [{ method: 'cash', amount }], tendered: amount });

test('a cake for another day: paid in part, started once, handed over at another till, and owed again when that is voided', async () => {
  const business = await openTestBusiness({ load, vertical: 'cafe' });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const place = { ...branch, businessVertical: 'cafe' as const };
  const [counter, baker] = [await business.openTill(), await business.openTill()];
  const productId = randomUUID();
  const cake: PosProduct = {
    id: productId,
    productId,
    name: 'Ube cake',
    price: 800,
    status: 'available',
    unit: 'pc',
    itemKind: 'menu_item',
    inventoryPolicy: 'direct',
  };
  const stock = { ...branch, productId, type: 'purchase' as const, quantityDelta: 5, sourceId: 'delivery' };
  await counter.own.recordStock([stock]);
  const left = async ({ own }: Till) => (await own.levelsOf(place, [{ productId }]))[0]?.quantity;
  const orders = ({ own }: Till) => own.advanceOrderService.list(branch);

  await counter.own.getBusinessProfile(businessId);
  const taken = counter.own.createPosCart(businessId);
  taken.addProduct(cake);
  taken.setCustomer({ id: randomUUID(), customerName: 'Aling Peña' });
  const day = { ...counter.own.newSchedule(), deposit: 300 };
  const details = counter.own.readSchedule(day, { vertical: 'cafe', total: 800, hasCustomer: true });
  if (typeof details === 'string') throw new Error(details);
  const invented = {
    payments: [{ method: 'gift_card' as const, amount: 300, referenceNumber: 'PASKO-000000' }],
  };
  await expect(counter.own.logAdvanceOrder(taken, details, invented, place)).rejects.toThrow('no such code');
  const deposit = await counter.own.logAdvanceOrder(taken, details, { ...cash(300), tendered: 500 }, place);
  expect(deposit).toMatchObject({
    total: 300,
    changeGiven: 200,
    advanceOrderBalanceDue: 500,
    advanceOrderItems: [{}],
  });
  expect(await counter.own.dispatchDueAdvanceOrders(branch)).toEqual([]);
  await until(async () => (await orders(baker)).length === 1 && (await left(baker)) === 5);
  expect(await baker.own.advanceOrderService.sums(branch)).toEqual({ deposits: 300, balance: 500 });

  // The kitchen has to start by now, and both tills notice at once.
  const [order] = await orders(counter);
  if (!order) throw new Error('The order is gone.');
  const lastHour = new Date(Date.now() - 1000).toISOString();
  const due = { ...details, kitchenPrepAt: lastHour };
  const changed = counter.own.createPosCart(businessId);
  changed.resumeAdvanceOrder(order);
  // Somebody else had it open as well, for a word on the cake.
  const noted = counter.own.createPosCart(businessId);
  noted.resumeAdvanceOrder(order);
  noted.setCartNote('Happy birthday');
  await counter.own.reviseAdvanceOrder(changed, due, place);
  await counter.own.reviseAdvanceOrder(noted, details, place);
  await until(async () => (await orders(baker))[0]?.note === 'Happy birthday');
  expect((await orders(baker))[0]?.kitchenPrepAt).toBe(lastHour);
  await Promise.all([counter, baker].map(({ own }) => own.dispatchDueAdvanceOrders(branch)));
  for (const till of [counter, baker]) {
    await until(async () => (await left(till)) === 4 && (await orders(till))[0]?.status === 'queued');
    const [sent] = await till.own.orders.find(branch);
    expect(sent && till.own.preparationTicketsOf(sent)).toHaveLength(1);
  }

  const [bill] = (await baker.own.findOpenOrders(branch)).map(operationalOrderOf);
  // The business adds tax to its prices from now on: this customer was told a total before.
  const addedTax = { taxEnabled: true, taxPriceMode: 'exclusive' as const };
  await baker.own.saveBusinessProfile({ businessId, ...addedTax });
  const cart = baker.own.createPosCart(businessId);
  if (bill) cart.resumeOperationalOrder(bill);
  expect(cart.view().due).toBe(500);
  const sale = await baker.own.settleCart(cart, cash(500), place);
  expect(await orders(baker)).toEqual([]);
  await until(async () => (await orders(counter)).length === 0);
  if (sale) await baker.own.voidSale(sale, 'Wrong item', approvedBy('Owner'));
  for (const till of [counter, baker]) {
    await until(async () => (await orders(till))[0]?.balanceDue === 500);
    // The order is baked, and nobody bakes it once more.
    expect(await left(till)).toBe(4);
    expect(await till.own.dispatchDueAdvanceOrders(branch)).toEqual([]);
  }
  if (deposit) await counter.own.voidSale(deposit, 'Customer request', approvedBy('Owner'));
  for (const till of [counter, baker]) {
    await until(async () => (await orders(till))[0]?.balanceDue === 800);
  }
  await business.end();
}, 180_000);

test.each([
  [{}, 'object'],
  [{ readyDate: '2020-01-01' }, 'Choose today or a future fulfillment date.'],
  [{ deposit: 800 }, 'object'],
  [{ deposit: 800.01 }, 'Deposit cannot exceed the order total.'],
  [{ fulfillmentType: 'delivery', deliveryAddress: ' ' }, 'Delivery address is required.'],
  [
    { readyDate: '2099-01-02', readyTime: '00:30', prepDate: '2099-01-02', prepTime: '00:31' },
    'Enter a valid kitchen prep time that is on or before the pickup / delivery time.',
  ],
] as const)('a schedule with %j: %s', (fields, answer) => {
  const { newSchedule, readSchedule, prepOf } = load();
  const schedule = { ...newSchedule(), ...fields };
  const ready = readSchedule(schedule, { vertical: 'cafe', total: 800, hasCustomer: true });
  expect(typeof ready === 'string' ? ready : typeof ready).toBe(answer);
  expect(prepOf({ ...newSchedule(), readyDate: '2099-01-02', readyTime: '00:30' })).toEqual({
    prepDate: '2099-01-01',
    prepTime: '23:30',
  });
});

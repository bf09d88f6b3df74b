import type { PosProduct } from '@/apps/korvel/offline/pos/records';
import { openInAnotherTab } from '@/platform/testing/anotherTab';

type Carts = typeof import('./posCart') & typeof import('@/apps/korvel/services/workspace/businessProfile');
type Twins = typeof import('@/platform/testing/keyValueStore') & typeof import('@/platform/testing/appState');

const settled = new Set<string>();
const closes: Array<() => void> = [];

/** The app after a start, with what the last run left on the device. */
async function start(stored: Record<string, string> = {}) {
  let app = {} as Carts & Twins;
  jest.isolateModules(() => {
    jest.doMock('@/apps/korvel/offline/sales/salesLedger', () => ({
      settledKeysAmong: async () => settled,
    }));
    app = {
      ...require('@/platform/storage/keyValueStore'),
      ...require('@/platform/device/appState'),
      ...require('./posCart'),
      ...require('@/apps/korvel/services/workspace/businessProfile'),
    };
  });
  app.testKeyValueStore.writeFromAnotherTab({ set: Object.entries(stored) });
  const cart = app.createPosCart('b1');
  const close = cart.open();
  closes.push(close);
  await settle();
  return { ...app, cart, close, view: cart.view, stored: app.testKeyValueStore.contents };
}

const settle = () => new Promise((resolve) => setTimeout(resolve, 5));

const coffee: PosProduct = {
  id: 'coffee',
  productId: 'coffee',
  name: 'Kapeng barako',
  price: 100,
  status: 'available',
  unit: 'cup',
};

beforeEach(() => settled.clear());
afterEach(() => {
  for (const close of closes.splice(0)) close();
});

test('one cart has one settlement key, and the next cart another', async () => {
  const { cart, view } = await start();
  cart.addProduct(coffee);
  const first = cart.prepareTransaction();
  cart.addProduct(coffee, true);
  const again = cart.prepareTransaction();
  expect(again?.settlementIdempotencyKey).toBe(first?.settlementIdempotencyKey);
  expect(again).toMatchObject({
    total: 200,
    payments: [{ method: 'cash', amount: 200 }],
    status: 'completed',
  });
  expect(again).not.toHaveProperty('heldSales');

  cart.commitTransaction(again as never);
  expect(view()).toMatchObject({ cart: [], lastCompleted: { id: again?.id } });
  expect(cart.prepareTransaction()).toBeUndefined();
  cart.addProduct(coffee);
  expect(cart.prepareTransaction()?.settlementIdempotencyKey).not.toBe(first?.settlementIdempotencyKey);
});

test('a senior keeps the discount of a parked sale, and the next customer does not get it', async () => {
  const { cart, view } = await start();
  const senior = { type: 'senior', rate: 20, idNumber: 'OSCA-7' } as const;
  cart.addProduct(coffee);
  cart.attachCustomer('c1', 'Lola Rosing');
  cart.setDiscount(senior);
  cart.holdSale();
  expect(view()).toMatchObject({ cart: [], discountTotal: 0 });
  expect(view().discount).toBeUndefined();

  const [parked] = view().heldSales;
  cart.addProduct(coffee);
  cart.setDiscount({ type: 'manual', kind: 'fixed', amount: 50 });
  cart.resumeHeldSale(parked?.id ?? '');
  expect(view()).toMatchObject({ discount: senior, total: 80, customerName: 'Lola Rosing' });
  cart.resumeOperationalOrder({ id: 'o1', orderNumber: 'ORD-1', lines: [] });
  expect(view().discount).toBeUndefined();
  expect(view().customerPriceTier).toBeUndefined();
});

test('a sale that is parked again keeps its place, its fees and its key', async () => {
  const { cart, view } = await start();
  cart.addProduct(coffee);
  const additionalCharges = [
    { id: '1', label: 'Delivery', amount: 50 },
    { id: '2', label: 'Packaging', amount: 20 },
  ];
  cart.setServing({ additionalCharges, deliveryAddress: 'Purok 3' });
  expect(view().due).toBe(170);
  cart.holdSale();
  const [before] = view().heldSales;
  expect(before).toMatchObject({
    total: 170,
    serviceChargeTotal: 70,
    serviceChargeName: 'Service Charge + Delivery + Packaging',
  });
  cart.resumeHeldSale(before?.id ?? '');
  cart.addProduct(coffee);
  cart.holdSale();
  const { id, orderNumber, receiptNumber, createdAt, settlementIdempotencyKey } = before ?? {};
  expect(view().heldSales).toMatchObject([
    {
      id,
      orderNumber,
      receiptNumber,
      createdAt,
      settlementIdempotencyKey,
      total: 270,
      deliveryAddress: 'Purok 3',
    },
  ]);
});

test("what goes into an emptied cart is a new sale, on nobody's bill and nobody's utang", async () => {
  const { cart, view } = await start();
  const { id, ...goods } = { ...coffee, catalogItemId: coffee.id, unitPrice: 100, quantity: 1 };
  const line = { ...goods, id: 'dish', status: 'draft' };
  cart.resumeOperationalOrder({ id: 'bill', orderNumber: 'ORD-1', customerId: 'c1', lines: [line] });
  const bill = cart.prepareTransaction();
  cart.enterPayment({ method: 'utang' });
  cart.updateQty('dish', 0);
  cart.addProduct(coffee);
  const { customerId, activeOperationalOrderId, payment } = view();
  expect([customerId, activeOperationalOrderId, payment]).toEqual([undefined, undefined, undefined]);
  expect(cart.prepareTransaction()?.settlementIdempotencyKey).not.toBe(bill?.settlementIdempotencyKey);
});

test('what the kitchen has not heard of outlives a bill that was closed elsewhere, as a sale of its own', async () => {
  const { cart, view } = await start();
  const { id, ...goods } = { ...coffee, catalogItemId: coffee.id, unitPrice: 100, quantity: 1 };
  const lines = [{ ...goods, id: 'dish', status: 'sent' }];
  const bill = { id: 'bill', orderNumber: 'ORD-1', tableLabel: 'Mesa 8', lines };
  cart.resumeOperationalOrder(bill);
  cart.addProduct(coffee);
  cart.leaveClosedOrder(bill);
  expect(view()).toMatchObject({ due: 100, tableLabel: 'Mesa 8' });
  expect(view().activeOperationalOrderId).toBeUndefined();
  cart.resumeOperationalOrder(bill);
  cart.leaveClosedOrder(bill);
  expect(view().cart).toEqual([]);
});

test('what a customer was told to pay stays when the owner changes the tax, and the next one pays it', async () => {
  const { cart, view, saveBusinessProfile } = await start();
  cart.addProduct(coffee);
  await saveBusinessProfile({ businessId: 'b1', taxEnabled: true, taxPriceMode: 'exclusive' });
  await settle();
  cart.addProduct(coffee, true);
  expect(view().due).toBe(200);
  cart.clearCart();
  cart.addProduct(coffee);
  expect(view().due).toBe(112);
});

test('an item that is free already is not discounted once more', async () => {
  const { cart, view } = await start();
  cart.addProduct(coffee);
  cart.addProduct(coffee);
  const [line] = view().cart;
  cart.setServing({
    additionalCharges: [{ id: '1', label: 'Spilled', amount: -100, catalogItemId: line?.cartLineId }],
  });
  cart.setDiscount({ type: 'manual', kind: 'percentage', rate: 50 });
  expect(view()).toMatchObject({ subtotal: 200, discountTotal: 50, due: 50 });
  expect(cart.prepareTransaction()).toMatchObject({ subtotal: 100, discountTotal: 50, total: 50 });
  cart.updateQty(line?.cartLineId ?? '', 0);
  expect(view().due).toBe(50);
});

test('a voided sale stays on the list and is never sold', async () => {
  const { cart, view } = await start();
  cart.addProduct(coffee);
  cart.holdSale();
  const id = view().heldSales[0]?.id ?? '';
  expect(() => cart.voidHeldSale(id, '   ', 'ana')).toThrow('Enter a void reason.');
  cart.voidHeldSale(id, ' Left ', 'ana');
  cart.deleteHeldSale(id);
  cart.updateHeldSales([id], { orderType: 'delivery' });
  cart.resumeHeldSale(id);
  expect(view().cart).toEqual([]);
  expect(view().heldSales).toMatchObject([{ status: 'voided', voidReason: 'Left', orderType: 'dine_in' }]);
});

test('parked sales outlive the app, also when the device refused them at first', async () => {
  const first = await start();
  first.testKeyValueStore.failWrites(new Error('full'));
  first.cart.addProduct(coffee);
  first.cart.holdSale();
  await settle();
  first.testAppState.set('background');
  await settle();

  const second = await start(first.stored());
  expect(second.view()).toMatchObject({ loaded: true, cart: [], heldSales: [{ total: 100 }] });
  second.cart.addProduct(coffee);
  const numbers = [second.view().heldSales[0]?.orderNumber, second.cart.prepareTransaction()?.orderNumber];
  expect(numbers.map((number) => number?.slice(0, 10))).toEqual(['ORD-000001', 'ORD-000002']);
});

test.each([false, true])(
  'an app that ends while a customer pays leaves the cart or the sale, never both (sale stored: %s)',
  async (isSettled) => {
    const first = await start();
    first.cart.addProduct(coffee);
    first.cart.holdSale();
    first.cart.resumeHeldSale(first.view().heldSales[0]?.id ?? '');
    await first.cart.pausePersistence();
    const key = first.cart.prepareTransaction()?.settlementIdempotencyKey ?? '';

    if (isSettled) settled.add(key);
    const second = await start(first.stored());
    expect(second.view().cart).toHaveLength(isSettled ? 0 : 1);
    expect(second.view().heldSales).toHaveLength(isSettled ? 0 : 1);
    if (!isSettled) expect(second.cart.prepareTransaction()?.settlementIdempotencyKey).toBe(key);
  },
);

test('a cart and its typed payment outlive a crash, but not their end', async () => {
  const first = await start();
  first.cart.addProduct(coffee);
  first.cart.enterPayment({ method: 'gcash', reference: '7001234567' });
  await new Promise((resolve) => setTimeout(resolve, 650));
  const next = (await start(first.stored())).view();
  expect(next.cart).toHaveLength(1);
  expect(next.payment).toMatchObject({ method: 'gcash', reference: '7001234567' });
  first.cart.clearCart();
  first.cart.enterPayment({ reference: 'typed late' });
  first.cart.addProduct(coffee);
  expect(first.view().payment).toBeUndefined();
  first.cart.clearCart();
  await settle();
  expect((await start(first.stored())).view().cart).toEqual([]);
});

async function openIn({ createPosCart }: Pick<Carts, 'createPosCart'>) {
  const cart = createPosCart('b1');
  const close = cart.open();
  closes.push(close);
  await settle();
  const leave = async () => {
    close();
    await settle();
  };
  return { cart, leave };
}

test('a tab takes the cart over as the other one has left it', async () => {
  const load = (): Carts => require('./posCart');
  const [tab, other] = [load(), openInAnotherTab(load)];
  for (const each of [tab, other]) {
    const { cart, leave } = await openIn(each);
    await cart.restored();
    cart.addProduct(coffee, true);
    await leave();
  }
  const { cart } = await openIn(tab);
  await cart.restored();
  expect(cart.view().cart).toMatchObject([{ qty: 2 }]);
});

test('a second tab gives a cart back to whoever looked for something in the stock, and none that was cleared', async () => {
  const app = await start();
  const open = () => openIn(app);
  const first = await open();
  first.cart.addProduct(coffee);
  await first.leave();
  const second = await open();
  expect(second.cart.view().cart).toMatchObject([{ name: coffee.name }]);
  second.cart.clearCart();
  await second.leave();
  expect((await open()).cart.view().cart).toEqual([]);
});

test('the cart of a tab that is closed is parked where the other one has a customer, too', async () => {
  const { cart: closed, close, createPosCart } = await start();
  closed.addProduct(coffee);
  closed.addProduct(coffee, true);
  const before = createPosCart('b1');
  const leave = before.open();
  await settle();
  before.addProduct(coffee);
  leave();
  await settle();
  const other = createPosCart('b1');
  closes.push(other.open());
  await settle();
  close();
  await settle();
  expect(other.view().cart).toMatchObject([{ qty: 1 }]);
  expect(other.view().parkedSales).toMatchObject([{ total: 200, items: [{ qty: 2 }] }]);
});

test('a screen that opened before it knew its business takes no cart away', async () => {
  const first = await start();
  first.cart.addProduct(coffee);
  await first.cart.pausePersistence();
  first.close();
  await settle();
  const leave = first.createPosCart('').open();
  await settle();
  leave();
  await settle();
  expect((await start(first.stored())).view().cart).toHaveLength(1);
});

test('takes in the parked sales of earlier versions', async () => {
  const old = { id: 'h1', orderNumber: 'ORD-12', createdAt: '2024-03-05T04:00:00.000Z', status: 'draft' };
  const heldSales = [
    { ...old, items: [{ productId: 'coffee' }] },
    { ...old, id: 'h0', items: [], status: 'voided', voidedAt: '2024-03-05T05:00:00.000Z' },
  ];
  const { cart, view } = await start({ 'korvel.pos.localState': JSON.stringify({ heldSales }) });
  expect(view().heldSales).toMatchObject([
    { orderNumber: 'ORD-12-0324', items: [{ catalogItemId: 'coffee' }] },
  ]);
  cart.addProduct(coffee);
  expect(cart.prepareTransaction()?.orderNumber).toMatch(/^ORD-000013-/);
});

import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import type { Arrival } from '@/apps/korvel/offline/relay/takeNews';
import { WRONG_PAYMENT } from '@/apps/korvel/offline/sales/chargedAgain';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { seeded } from '@/apps/korvel/testing/schedule';

const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/orders/orderRecords') as typeof import('@/apps/korvel/offline/orders/orderRecords')),
  ...(require('@/apps/korvel/offline/orders/orderState') as typeof import('@/apps/korvel/offline/orders/orderState')),
  ...(require('@/apps/korvel/offline/relay/takeNews') as typeof import('@/apps/korvel/offline/relay/takeNews')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/services/orders/finishForOthers') as typeof import('@/apps/korvel/services/orders/finishForOthers')),
  ...(require('@/apps/korvel/services/orders/operationalOrder') as typeof import('@/apps/korvel/services/orders/operationalOrder')),
  ...(require('./payPart') as typeof import('./payPart')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('./openBills') as typeof import('./openBills')),
  ...(require('./settleCart') as typeof import('./settleCart')),
  ...(require('./takeOffBill') as typeof import('./takeOffBill')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/apps/korvel/services/workspace/businessProfile') as typeof import('@/apps/korvel/services/workspace/businessProfile')),
  ...(require('@/apps/korvel/services/preparation/kitchenCards') as typeof import('@/apps/korvel/services/preparation/kitchenCards')),
});
type Till = ReturnType<typeof load>;

const branch = { businessId: 'b1', branchId: 'main' };
const place = { ...branch, businessVertical: 'salon' as const };

/** Opens a till with stores of its own. */
function openTill(): Till {
  const own: { till?: Till } = {};
  jest.isolateModules(() => {
    own.till = load();
  });
  return own.till as Till;
}

const arrival: Omit<Arrival, 'from'> = { heard: { store: '', upTo: [0, 0] }, epoch: 0, waitMs: 0 };

const salesOf = async (till: Till, orderId: string) =>
  (await till.salesLedger.find(branch, { order: 'id' })).filter(
    ({ operationalOrderId }) => operationalOrderId === orderId,
  );

async function meet(tills: readonly Till[], orderId: string) {
  // Each till passes on what it has heard.
  for (const from of [...tills, ...tills]) {
    const orders = await from.orders.getMany(branch, [orderId]);
    const stock = await from.stockMovements.find(branch);
    const records = { orders, sales: await salesOf(from, orderId), stock_movements: stock };
    const teller = { id: `${tills.indexOf(from)}`, seat: 'owner_pos' };
    for (const to of tills) {
      if (to !== from) await to.takeNews(branch, { records, removed: {} }, { ...arrival, from: teller });
    }
  }
}

const centavos = (pesos: number) => Math.round(pesos * 100);

test('whatever three tills do to a bill apart from each other, its receipts come to what is on it and what is too much', async () => {
  const tills = [openTill(), openTill(), openTill()];
  for (const till of tills) {
    await till.enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'salon' });
  }
  const [counter] = tills as [Till];
  let count = 0;
  const service = (random: () => number): PosProduct => {
    count += 1;
    const terms = { status: 'available', unit: 'pc', itemKind: 'service', inventoryPolicy: 'none' } as const;
    return {
      id: `${count}`,
      productId: `${count}`,
      name: `${count}`,
      price: Math.ceil(random() * 9) * 50,
      ...terms,
    };
  };
  const take = async (till: Till, orderId: string) => {
    const cart = till.createPosCart(branch.businessId);
    const bill = await till.verticalPosService.getOrder({ ...branch, orderId });
    if (bill?.isOpen) cart.resumeOperationalOrder(bill);
    return { cart, bill };
  };
  const charge = async (till: Till, orderId: string) => {
    const { cart, bill } = await take(till, orderId);
    const cash = (amount: number) => ({ payments: [{ method: 'cash' as const, amount }], tendered: amount });
    if (bill && till.owesMoneyAlone(bill)) {
      const { balanceDue: share } = bill;
      count += 1;
      await till.payPart(
        { ...branch, orderId },
        { share, key: `rest:${count}`, payment: cash(share) },
        place,
      );
      return;
    }
    const { due } = cart.view();
    // The till asks for the receipt of what was too much first.
    if (due >= 0) await till.settleCart(cart, cash(due), place);
  };
  // With the last seed, money that one till gave back had been used at another.
  for (const seed of [1, 2, 3, 4, 5, 6, 7, 8, 16]) {
    const random = seeded(seed);
    const dropped = new Set<string>();
    const act = async (till: Till, orderId: string) => {
      const { cart, bill } = await take(till, orderId);
      const [line] = cart.view().cart;
      const chance = random();
      if (!bill?.isOpen || chance > 0.8) {
        const [sale] = await salesOf(till, orderId);
        // A deposit stays where the goods that it paid for are gone.
        const isRefused = ({ message }: Error) => expect(message).toContain('This order was handed over.');
        if (sale?.status === 'completed')
          await till.voidSale(sale, seed % 2 ? 'Wrong' : WRONG_PAYMENT, approvedBy('Ana')).catch(isRefused);
      } else if (chance > 0.4) await charge(till, orderId);
      else {
        cart.addProduct(service(random));
        if (line && chance > 0.2) {
          dropped.add(line.name);
          cart.dropLine(line.cartLineId ?? '');
        }
        await till.saveOpenBill(cart, place, {});
      }
    };
    const cart = counter.createPosCart(branch.businessId);
    cart.addProduct(service(random));
    cart.addProduct(service(random));
    const { id = '' } = (await counter.saveOpenBill(cart, place, {})) ?? {};
    for (let round = 0; round < 2; round += 1) {
      await meet(tills, id);
      for (const till of tills) for (let acts = 0; acts < 1 + random(); acts += 1) await act(till, id);
    }
    await meet(tills, id);
    const { cart: rest, bill } = await take(counter, id);
    const { due } = rest.view();
    if (bill?.isOpen) {
      // Money that one till gave back while another used it is paid by itself.
      const missing = Math.max(0, -bill.paidAhead);
      expect([seed, due]).toEqual([seed, bill.balanceDue - bill.overpaid - missing]);
      await charge(counter, id);
      if (missing > 0) await charge(counter, id);
      await meet(tills, id);
    }
    // What follows from all of that together, no till has seen when it did its part.
    for (const minutes of [0, 10]) await counter.finishForOthers(branch, minutes * 60_000);
    await meet(tills, id);
    for (const till of tills) {
      const order = await till.verticalPosService.getOrder({ ...branch, orderId: id });
      const standing = order?.lines.filter(({ status }) => status !== 'cancelled') ?? [];
      const sales = (await salesOf(till, id)).filter(({ status }) => status === 'completed');
      const worth = standing.reduce((sum, { lineTotal }) => sum + centavos(lineTotal), 0);
      const taken = sales.reduce((sum, { total }) => sum + centavos(total), 0);
      expect([seed, order?.isOpen, worth + centavos(order?.overpaid ?? 0)]).toEqual([seed, due < 0, taken]);
      const names = new Set(standing.map(({ name }) => name));
      const sold = sales.flatMap(({ items }) => items).filter(({ cartLineId }) => cartLineId);
      expect(sold.filter(({ name }) => !names.has(name) && !dropped.has(name))).toEqual([]);
      const named = new Set(sold.map(({ name }) => name));
      if (!order?.isOpen) expect([seed, [...names].filter((name) => !named.has(name))]).toEqual([seed, []]);
    }
  }
});

test('a dish that one till gives another price while a second is paid for it stands as it was paid', async () => {
  const tills = [openTill(), openTill()];
  for (const till of tills) {
    await till.enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'cafe' });
  }
  const [waiter, counter] = tills as [Till, Till];
  const cafe = { ...branch, businessVertical: 'cafe' as const };
  const cart = waiter.createPosCart(branch.businessId);
  const dish = { id: 'tapa', productId: 'tapa', name: 'Tapa', price: 100, unit: 'plate' };
  cart.addProduct({ ...dish, status: 'available', itemKind: 'menu_item', inventoryPolicy: 'none' });
  const { id: orderId = '' } = (await waiter.saveOpenBill(cart, cafe, { sends: true })) ?? {};
  await meet(tills, orderId);
  const reprice = async (till: Till, price: number) => {
    const own = till.createPosCart(branch.businessId);
    const bill = await till.verticalPosService.getOrder({ ...branch, orderId });
    if (bill) own.resumeOperationalOrder(bill);
    own.setCartItemPrice(own.view().cart[0]?.cartLineId ?? '', price);
    return own;
  };
  const agreed = await reprice(counter, 90);
  await counter.settleCart(agreed, { payments: [{ method: 'cash', amount: 90 }], tendered: 90 }, cafe);
  await waiter.saveOpenBill(await reprice(waiter, 120), cafe, {});
  await meet(tills, orderId);
  for (const till of tills) {
    const bill = await till.verticalPosService.getOrder({ ...branch, orderId });
    expect(bill).toMatchObject({ isOpen: false, total: 90, balanceDue: 0, overpaid: 0 });
  }
});

test.each(['before', 'after'])(
  'of two cakes that a phone sends while the counter charges one, both are made, and each is on one receipt, also where the first is voided %s the second is charged',
  async (moment) => {
    const { businessId } = branch;
    const cafe = { ...branch, businessVertical: 'cafe' as const };
    const tills = [openTill(), openTill()];
    for (const till of tills) {
      await till.enterWorkplace({ userId: 'ana', ...cafe, role: 'owner' });
      const rules = { taxEnabled: false, serviceChargeEnabled: true, serviceChargeRate: 10 };
      await till.saveBusinessProfile({ businessId, ...rules });
      await till.getBusinessProfile(businessId);
    }
    const [phone, counter] = tills as [Till, Till];
    const cart = phone.createPosCart(businessId);
    const cake = { id: 'cake', productId: 'cake', name: 'Cake', price: 45, unit: 'pc' };
    cart.addProduct({ ...cake, status: 'available', itemKind: 'menu_item', inventoryPolicy: 'none' });
    const { id: orderId = '' } = (await phone.saveOpenBill(cart, cafe, {})) ?? {};
    await meet(tills, orderId);
    const take = async (till: Till) => {
      const own = till.createPosCart(businessId);
      const bill = await till.verticalPosService.getOrder({ ...branch, orderId });
      if (bill) own.resumeOperationalOrder(bill);
      return own;
    };
    const charge = async () => {
      const own = await take(counter);
      const { due } = own.view();
      await counter.settleCart(own, { payments: [{ method: 'cash', amount: due }], tendered: due }, cafe);
    };
    await charge();
    const [first] = await salesOf(counter, orderId);
    const more = await take(phone);
    more.updateQty(more.view().cart[0]?.cartLineId ?? '', 2);
    await phone.saveOpenBill(more, cafe, { sends: true });
    await meet(tills, orderId);
    if (moment === 'after') await charge();
    if (first) await counter.voidSale(first, 'Paid by GCash', approvedBy('Ana'));
    await charge();
    await meet(tills, orderId);

    for (const till of tills) {
      const sales = (await salesOf(till, orderId)).filter(({ status }) => status === 'completed');
      const sold = sales.flatMap(({ items }) => items).map(({ name, qty }) => ({ name, qty }));
      expect(sold.reduce((sum, { qty }) => sum + qty, 0)).toBe(2);
      expect(sales.reduce((sum, { total }) => sum + total, 0)).toBe(99);
      const [order] = await till.orders.getMany(branch, [orderId]);
      expect(order && till.readOrder(order)).toMatchObject({ isOpen: false, total: 99, balance: 0 });
      const dishes = order && till.kitchenCardOf(order)?.dishes;
      expect(dishes).toMatchObject([{ quantity: 2, name: 'Cake' }]);
    }
  },
);

test('a bill that guests have paid in parts at two tills, neither hearing of the other, gets one receipt that names what they had', async () => {
  const cafe = { ...branch, businessVertical: 'cafe' as const };
  const tills = [openTill(), openTill()];
  for (const till of tills) await till.enterWorkplace({ userId: 'ana', ...cafe, role: 'owner' });
  const [counter] = tills as [Till, Till];
  const table = counter.createPosCart(branch.businessId);
  const lechon = { id: 'lechon', productId: 'lechon', name: 'Lechon', price: 1000, unit: 'pc' };
  table.addProduct({ ...lechon, status: 'available', itemKind: 'menu_item', inventoryPolicy: 'none' });
  const { id: orderId = '' } = (await counter.saveOpenBill(table, cafe, { sends: true })) ?? {};
  await meet(tills, orderId);
  for (const [index, till] of tills.entries()) {
    const payment = { payments: [{ method: 'cash' as const, amount: 600 }], tendered: 600 };
    await till.payPart({ ...branch, orderId }, { share: 600, key: `part ${index}`, payment }, cafe);
  }
  // Each of them looks, also before the other has heard of what it did.
  for (let time = 0; time < 2; time += 1) {
    await meet(tills, orderId);
    for (const till of tills) await till.nameWhatPartsPaid(branch);
  }
  await meet(tills, orderId);
  for (const till of tills) {
    const sold = (await salesOf(till, orderId)).flatMap(({ total, items }) =>
      items.flatMap(({ name, price }) => (name === 'Lechon' ? { total, price } : [])),
    );
    expect(sold).toEqual([{ total: 0, price: 1000 }]);
    expect(await till.verticalPosService.getOrder({ ...branch, orderId })).toMatchObject({
      isOpen: false,
      overpaid: 200,
    });
  }
});

test('of two cakes that left the stock as one line, one that is called off is there again at either till', async () => {
  const cafe = { ...branch, businessVertical: 'cafe' as const };
  const tills = [openTill(), openTill()];
  for (const till of tills) await till.enterWorkplace({ userId: 'ana', ...cafe, role: 'owner' });
  const [phone, counter] = tills as [Till, Till];
  const terms = { status: 'available', itemKind: 'menu_item', inventoryPolicy: 'direct' } as const;
  const cake = { id: 'cake', productId: 'cake', name: 'Cake', price: 45, unit: 'pc', ...terms };
  await phone.recordStock([{ ...branch, productId: 'cake', type: 'initial_stock', quantityDelta: 10 }]);
  const cart = phone.createPosCart(branch.businessId);
  cart.addProduct(cake);
  const { id: orderId = '' } = (await phone.saveOpenBill(cart, cafe, {})) ?? {};
  await meet(tills, orderId);
  const take = async (till: Till) => {
    const own = till.createPosCart(branch.businessId);
    const bill = await till.verticalPosService.getOrder({ ...branch, orderId });
    if (bill) own.resumeOperationalOrder(bill);
    return own;
  };
  const left = async (till: Till) => (await till.levelsOf(branch, [cake]))[0]?.quantity;
  await counter.settleCart(
    await take(counter),
    { payments: [{ method: 'cash', amount: 45 }], tendered: 45 },
    cafe,
  );
  const more = await take(phone);
  more.updateQty(more.view().cart[0]?.cartLineId ?? '', 2);
  await phone.saveOpenBill(more, cafe, { sends: true });
  await meet(tills, orderId);
  for (const till of tills) expect(await left(till)).toBe(8);
  const [line] = (await counter.verticalPosService.getOrder({ ...branch, orderId }))?.lines ?? [];
  await counter.cancelDish({ ...branch, orderId, lineId: line?.id ?? '', reason: 'Left' });
  await meet(tills, orderId);
  for (const till of tills) expect(await left(till)).toBe(9);
});

test('two cakes are gone from the stock where one till charges both, and another one of them, having heard of neither sale', async () => {
  const cafe = { ...branch, businessVertical: 'cafe' as const };
  const tills = [openTill(), openTill()];
  for (const till of tills) await till.enterWorkplace({ userId: 'ana', ...cafe, role: 'owner' });
  const [phone, counter] = tills as [Till, Till];
  const terms = { status: 'available', itemKind: 'menu_item', inventoryPolicy: 'direct' } as const;
  const cake = { id: 'cake', productId: 'cake', name: 'Cake', price: 45, unit: 'pc', ...terms };
  await phone.recordStock([{ ...branch, productId: 'cake', type: 'initial_stock', quantityDelta: 10 }]);
  const cart = phone.createPosCart(branch.businessId);
  cart.addProduct(cake);
  const { id: orderId = '' } = (await phone.saveOpenBill(cart, cafe, {})) ?? {};
  await meet(tills, orderId);
  const take = async (till: Till) => {
    const own = till.createPosCart(branch.businessId);
    const bill = await till.verticalPosService.getOrder({ ...branch, orderId });
    if (bill) own.resumeOperationalOrder(bill);
    return own;
  };
  const charge = async (till: Till) => {
    const own = await take(till);
    const { due } = own.view();
    await till.settleCart(own, { payments: [{ method: 'cash', amount: due }], tendered: due }, cafe);
  };
  await charge(counter);
  const more = await take(phone);
  more.updateQty(more.view().cart[0]?.cartLineId ?? '', 2);
  await phone.saveOpenBill(more, cafe, {});
  // The counter hears of the second cake, and the phone has yet to hear of the counter.
  const records = { orders: await phone.orders.getMany(branch, [orderId]) };
  await counter.takeNews(
    branch,
    { records, removed: {} },
    { ...arrival, from: { id: '0', seat: 'owner_pos' } },
  );
  await charge(counter);
  await charge(phone);
  await meet(tills, orderId);
  expect((await counter.levelsOf(branch, [cake]))[0]?.quantity).toBe(8);
});

test('what two tills void for its wrong payment, neither hearing of the other, is charged again once', async () => {
  const shop = { ...branch, businessVertical: 'retail' as const };
  const tills = [openTill(), openTill()];
  for (const till of tills) await till.enterWorkplace({ userId: 'ana', ...shop, role: 'owner' });
  const [counter, office] = tills as [Till, Till];
  const terms = { status: 'available', inventoryPolicy: 'direct' } as const;
  const soap = { id: 'soap', productId: 'soap', name: 'Soap', price: 45, unit: 'pc', ...terms };
  await counter.recordStock([{ ...branch, productId: 'soap', type: 'initial_stock', quantityDelta: 10 }]);
  const cart = counter.createPosCart(branch.businessId);
  cart.addProduct(soap);
  const pay = (method: 'cash' | 'maya') => ({
    payments: [{ method, amount: 45, referenceNumber: '12' }],
    tendered: 45,
  });
  const sale = await counter.settleCart(cart, pay('cash'), shop);
  if (!sale) throw new Error('Nothing was sold.');
  const orderId = counter.orderToCharge(sale);
  const stock_movements = await counter.stockMovements.find(branch);
  const from = { id: '0', seat: 'owner_pos' };
  await office.takeNews(
    branch,
    { records: { sales: [sale], stock_movements }, removed: {} },
    { ...arrival, from },
  );
  for (const till of tills) await till.voidSale(sale, WRONG_PAYMENT, approvedBy('Ana'));
  const again = office.createPosCart(branch.businessId);
  const bill = await office.verticalPosService.getOrder({ ...branch, orderId });
  if (bill) again.resumeOperationalOrder(bill);
  await office.settleCart(again, pay('maya'), shop);
  await meet(tills, orderId);
  for (const till of tills) {
    const order = await till.verticalPosService.getOrder({ ...branch, orderId });
    expect(order).toMatchObject({ isOpen: false, total: 45, balanceDue: 0, overpaid: 0 });
    expect((await till.levelsOf(branch, [soap]))[0]?.quantity).toBe(9);
  }
});

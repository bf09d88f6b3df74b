import { randomUUID } from 'node:crypto';
import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { addItems } from '@/apps/korvel/offline/orders/addItems';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { blankDish } from '@/apps/korvel/services/kitchen/menu/dish';
import { findIngredients } from '@/apps/korvel/services/kitchen/menu/readMenu';
import { saveDish } from '@/apps/korvel/services/kitchen/menu/saveDish';
import { kitchenQueueService } from '@/apps/korvel/services/preparation/kitchenQueueService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { slowOf } from '@/apps/korvel/testing/slowOf';
import { payPart } from './bills/payPart';
import { cateringWorkspaceService as catering } from './cateringWorkspaceService';
import { dispatchDueAdvanceOrders } from './dispatchDueOrders';
import { preparationTicketService } from './preparationTickets';
import { listOverpaid } from './rows/orderRows';
import { verticalPosService } from './verticalPosService';

const branch = { businessId: 'shop', branchId: 'main' };
const session = { userId: 'ana', ...branch, role: 'owner' as const };
const lumpia = {
  catalogItemId: 'lumpia',
  productId: 'lumpia',
  name: 'Lumpia',
  inventoryPolicy: 'direct',
} as const;
const details = {
  customerId: 'luz',
  customerName: 'Luz',
  eventType: 'Binyag',
  eventDate: '2099-01-02',
  pax: 80,
  pricePerPax: 250,
  kitchenPrepAt: '2020-01-01T05:00:00+08:00',
};

test('a christening for 80 is paid in parts, cooked once for every guest, and never for less than was paid', async () => {
  await enterWorkplace(session);
  await recordStock([{ ...branch, productId: 'lumpia', type: 'initial_stock', quantityDelta: 100 }]);
  const additionalFees = [
    { id: 'tent', label: 'Tent', mode: 'overall', amount: 1500 },
    { id: 'cake', label: 'Cake', mode: 'per_pax', amount: 10 },
  ] as const;
  const input = { ...branch, vertical: 'resto', details, additionalFees, menuSelections: [lumpia] } as const;
  await expect(catering.create({ ...input, details: { ...details, pax: 0 } })).rejects.toThrow(
    'Enter the client',
  );
  const { id: orderId, grandTotal, bookingNumber } = await catering.create(input);
  expect([grandTotal, bookingNumber]).toEqual([22_300, expect.stringMatching(/^CAT-\d{8}-\w{6}$/)]);
  const ref = { ...branch, orderId };

  const pay = (amount: number) =>
    payPart(
      ref,
      {
        share: amount,
        key: String(amount),
        payment: { payments: [{ method: 'cash', amount }], tendered: amount },
      },
      { ...branch, businessVertical: 'resto' },
    );
  await pay(20_000);
  await expect(pay(2300.01)).rejects.toThrow('Only ₱2,300.00 is still owed');
  expect(await catering.page({ ...branch, show: 'upcoming', search: 'luz' })).toMatchObject({
    records: [{ balanceDue: 2300, kitchenDispatchState: 'scheduled', payments: [{ kind: 'deposit' }] }],
  });
  expect(await catering.figures(branch)).toEqual({ booked: 22_300, collected: 20_000, due: 2300, count: 1 });
  await expect(catering.reviseBooking({ ...ref, details: { pax: 60 } })).rejects.toThrow('already received');
  const smaller = await catering.reviseBooking({
    ...ref,
    details: { pax: 79 },
    additionalFees: [additionalFees[0]],
  });
  expect(smaller.booking).toMatchObject({ grandTotal: 21_250, menuSelections: [{ name: 'Lumpia' }] });

  expect(await dispatchDueAdvanceOrders(branch)).toHaveLength(1);
  expect(await dispatchDueAdvanceOrders(branch)).toEqual([]);
  const left = async () => (await levelsOf(branch, [lumpia]))[0]?.quantity;
  expect(await left()).toBe(21);
  expect((await kitchenQueueService.getQueue(branch)).cards).toMatchObject([
    { customerName: 'Luz', dishes: [{ name: 'Lumpia', quantity: 79 }] },
  ]);
  // Ten more come: the kitchen has not finished, and cooks for all of them once.
  const more = await catering.reviseBooking({ ...ref, details: { pax: 89 } });
  expect([more.notSent, await left()]).toEqual([undefined, 11]);
  // One more, and another dish: whoever fries reads that nobody wants it.
  const puto = {
    ...lumpia,
    catalogItemId: 'puto',
    productId: 'puto',
    name: 'Puto',
    inventoryPolicy: 'none',
  } as const;
  await catering.reviseBooking({ ...ref, details: { pax: 90 }, menuSelections: [puto] });
  expect((await kitchenQueueService.getQueue(branch)).cards[0]?.dishes).toMatchObject([
    { name: 'Lumpia', quantity: 89, mark: 'voided' },
    { name: 'Puto', quantity: 90, mark: 'open' },
  ]);
  expect(await catering.voidBooking({ ...ref, reason: 'Moved' })).toMatchObject({
    status: 'cancelled',
    overpaid: 20_000,
  });
  expect(await listOverpaid(branch)).toMatchObject([{ overpaid: 20_000 }]);
  expect(await verticalPosService.keepPaid(ref)).toMatchObject({ overpaid: 0, balanceDue: 0 });
  expect(await listOverpaid(branch)).toEqual([]);
  expect(await left()).toBe(100);
  await expect(catering.reviseBooking({ ...ref, details })).rejects.toThrow('Closed catering bookings');
});

test('a kitchen that lacks something is told by a later try, once; a change that it does not hear of is kept', async () => {
  await enterWorkplace(session);
  const puto = { ...lumpia, catalogItemId: 'puto', productId: 'puto', name: 'Puto' };
  const left = async () => (await levelsOf(branch, [puto]))[0]?.quantity;
  const none = { quantityDelta: 0, counted: 0, countedAt: new Date().toISOString() };
  await recordStock([{ ...branch, productId: 'puto', type: 'stock_count', ...none }]);
  const { id: orderId } = await catering.create({
    ...branch,
    vertical: 'resto',
    details,
    menuSelections: [puto],
  });
  const ref = { ...branch, orderId };
  for (let time = 0; time < 2; time += 1) expect(await dispatchDueAdvanceOrders(branch)).toEqual([]);
  expect(await catering.get(ref)).toMatchObject({
    kitchenDispatchState: 'failed',
    kitchenDispatchError: expect.stringContaining('Puto'),
  });
  await recordStock([{ ...branch, productId: 'puto', type: 'initial_stock', quantityDelta: 90 }]);
  expect(await dispatchDueAdvanceOrders(branch)).toHaveLength(1);
  expect(await left()).toBe(10);

  const { booking, notSent } = await catering.reviseBooking({ ...ref, details: { pax: 200 } });
  expect([booking.pax, notSent]).toEqual([200, expect.stringContaining('Puto')]);
  await recordStock([
    { ...branch, productId: 'puto', type: 'purchase', quantityDelta: 200, sourceId: 'more' },
  ]);
  await preparationTicketService.republishToPreparation(ref);
  expect(await left()).toBe(90);
});

test('an event is to come until its day is over in the Philippines, and its kitchen starts to the minute', async () => {
  await enterWorkplace(session);
  const eventOf = (eventDate: string) => ({
    ...details,
    eventDate,
    kitchenPrepAt: '2098-01-09T06:00:00+08:00',
  });
  for (const day of ['2098-01-08', '2098-01-09']) {
    await catering.create({ ...branch, vertical: 'resto', details: eventOf(day) });
  }
  const daysOf = async (show: 'upcoming' | 'past') =>
    (await catering.page({ ...branch, show })).records.map(({ eventDate }) => eventDate);
  // In the Philippines, it is the ninth by now.
  jest.useFakeTimers({
    now: Date.parse('2098-01-08T17:00:00Z'),
    doNotFake: ['setTimeout', 'setImmediate', 'nextTick'],
  });
  expect(await daysOf('upcoming')).toEqual(['2098-01-09']);
  expect(await daysOf('past')).toEqual(['2098-01-08']);
  const start = Date.parse('2098-01-09T06:00:00+08:00');
  expect(await dispatchDueAdvanceOrders(branch, start - 1)).toEqual([]);
  expect(await dispatchDueAdvanceOrders(branch, start)).toHaveLength(2);
  jest.useRealTimers();
});

test('ten thousand events of before cost the next one nothing', async () => {
  await enterWorkplace(session);
  const { id: orderId } = await catering.create({ ...branch, vertical: 'resto', details });
  const [booked] = await orders.find(branch, { where: 'id = ?', params: [orderId] });
  if (!booked) throw new Error('The booking is gone.');
  const past = addItems(
    booked,
    { changes: [{ set: { eventDate: '2001-01-02', stage: 'completed', pricePerPax: 0 } }] },
    '',
  );
  for (let count = 0; count < 10; count += 1) {
    await orders.save(Array.from({ length: 1000 }, () => ({ ...past, id: randomUUID() })));
  }
  const asked = {
    list: () => catering.page({ ...branch, show: 'upcoming' }),
    figures: () => catering.figures(branch),
    'what is due': () => dispatchDueAdvanceOrders(branch),
  };
  expect(await slowOf(asked, 5)).toEqual({});
});

test('a dish with a recipe takes its ingredients for every guest, at the station that makes it', async () => {
  await enterWorkplace(session);
  const beans = {
    ...branch,
    id: 'beans',
    name: 'Beans',
    unit: 'kg',
    categoryId: '',
    sellingPrice: 0,
    itemKind: 'stock_item',
    inventoryPolicy: 'direct',
    status: 'active',
  };
  await products.save([beans as CatalogProduct]);
  await recordStock([{ ...branch, productId: 'beans', type: 'initial_stock', quantityDelta: 5 }]);
  const [found] = await findIngredients(branch, 'beans');
  if (!found) throw new Error('There are no beans.');
  const recipe = { makes: '1', lines: [{ ...found, quantity: '20' }] };
  const { id } = await saveDish(branch, undefined, { ...blankDish, name: 'Latte', price: '145', recipe });
  const latte = { catalogItemId: id, productId: id, name: 'Latte', inventoryPolicy: 'recipe' as const };
  await catering.create({ ...branch, vertical: 'cafe', details, menuSelections: [latte] });
  expect(await dispatchDueAdvanceOrders(branch)).toMatchObject([
    { lines: [{ station: 'bar', quantity: 80 }] },
  ]);
  expect((await levelsOf(branch, [{ productId: 'beans' }]))[0]?.quantity).toBe(3.4);
});

import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { newUuid } from '@/platform/values/newUuid';
import { bookParty, callOffParty, countGuests, payForParty, takeBackDeposit } from './catering';
import {
  costOf,
  customers,
  type Moment,
  type Month,
  oneOf,
  pesos,
  type Thing,
  type Trade,
  units,
  upTo,
} from './month';
import {
  addToCart,
  fillCart,
  noteSale,
  oneShareOf,
  payBack,
  payFor,
  pointsFor,
  type Receipt,
  type SoldLine,
  sell,
  storedSale,
  sumOf,
  voidReceipt,
} from './sales';
import { add, less, type Sums } from './tally';

const rice = { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f41', name: 'Rice', unit: 'kg', price: 0, stock: 900 };
const pork = { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f42', name: 'Pork', unit: 'kg', price: 0, stock: 900 };
const dishes: ReadonlyArray<Pick<Dish, 'name' | 'price' | 'grams'>> = [
  { name: 'Sinigang', price: 18_550, grams: { Rice: 150, Pork: 200 } },
  { name: 'Sisig', price: 21_025, grams: { Pork: 250 } },
  { name: 'Halo-halo', price: 9575, grams: {} },
];

interface Dish extends Thing {
  kind: 'dish';
  id: string;
  name: string;
  price: number;
  grams: Readonly<Record<string, number>>;
}

interface OrderedLine extends SoldLine {
  isCooked: boolean;
}

interface Table extends Thing {
  kind: 'table';
  id: string;
  lines: OrderedLine[];
  paid: number;
  /** Per cent off for all of it. */
  off: number;
  customerId?: string;
}

const owed = (amount: number): Sums => ({ 'owed at tables': amount });
/** Food that is on a stove, or eaten, is gone. */
const uncooked = (lines: readonly OrderedLine[]) => lines.filter(({ isCooked }) => !isCooked);
const stockOf = (lines: readonly SoldLine[]): Sums => add(...lines.map(({ stock }) => stock));

function order({ random }: Moment, { id, price, grams }: Dish, quantity = upTo(3, random)): OrderedLine {
  const taken = Object.entries(grams).map(
    ([name, each]): Sums => ({
      [`stock ${name}`]: -units((each * quantity) / 1000),
    }),
  );
  return { id, quantity, amount: costOf(price, quantity), stock: add(...taken), isCooked: false };
}

const discountOf = ({ lines, off }: Pick<Table, 'lines' | 'off'>) => costOf(sumOf(lines), off / 100);
const costOfTable = (month: Month, table: Pick<Table, 'lines' | 'off'>) =>
  month.billed(sumOf(table.lines) - discountOf(table));

const refOf = ({ month }: Moment, { id: orderId }: { id: string }) => ({ ...month.branch, orderId });

async function resumed(moment: Moment, table: { id: string }) {
  const { own, month } = moment;
  const known = await own.verticalPosService.getOrder(refOf(moment, table));
  if (!known) throw new Error('This device knew that table.');
  const cart = own.createPosCart(month.branch.businessId);
  cart.resumeOperationalOrder(known);
  return cart;
}

/** Dishes that the table has not had yet: the kitchen hears of them at once. */
async function takeOrder(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const known = random() < 0.4 ? month.pick<Table>(moment, 'table') : undefined;
  const table: Table = known ?? { kind: 'table', id: '', lines: [], paid: 0, off: 0 };
  const menu = month
    .all<Dish>(moment, 'dish')
    .filter(({ id }) => !table.lines.some((line) => line.id === id));
  const chosen = menu.filter(() => random() < 0.6);
  if (chosen.length === 0) return known ? serve(moment) : payAtCounter(moment);
  const cart = known ? await resumed(moment, known) : own.createPosCart(month.branch.businessId);
  const lines = chosen.map((dish) => order(moment, dish));
  for (const { id, quantity } of lines)
    await addToCart(own, month, cart, { id, name: 'A dish' }, { quantity });
  const kitchen = { paymentFlow: 'pay_on_bill_out' as const, sends: true };
  const bill = await own.saveOpenBill(cart, month.place, kitchen);
  const before = costOfTable(month, table);
  table.lines = [...table.lines, ...lines];
  month.note(moment, stockOf(lines), owed(costOfTable(month, table) - before));
  if (known) return month.changed(known, moment);
  month.keep<Table>(moment, { ...table, id: bill?.id ?? '' });
}

async function serve(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const table = month.pick<Table>(moment, 'table', ({ lines }) => uncooked(lines).length > 0);
  if (!table) return takeOrder(moment);
  const ref = refOf(moment, table);
  const [bill] = await own.orders.getMany(month.branch, [table.id]);
  const ticketIds = bill ? own.preparationTicketsOf(bill).map(({ id }) => id) : [];
  await own.preparationTicketService.updatePreparationTickets({ ...ref, ticketIds, status: 'ready' });
  for (const line of table.lines) line.isCooked = true;
  month.changed(table, moment);
}

/** Calls off a dish. What the kitchen has not made goes back into the stock. */
async function callOff(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const without = (table: Table, line: OrderedLine) => ({
    ...table,
    lines: table.lines.filter((each) => each !== line),
  });
  const mayGo = (table: Table) =>
    table.lines.length > 1
      ? table.lines.filter((line) => costOfTable(month, without(table, line)) >= table.paid)
      : [];
  const table = month.pick<Table>(moment, 'table', (each) => mayGo(each).length > 0);
  const line = oneOf(table ? mayGo(table) : [], random);
  if (!table || !line) return takeOrder(moment);
  const ref = refOf(moment, table);
  const bill = await own.verticalPosService.getOrder(ref);
  // More of the same dish that was ordered later is a line of its own on the bill.
  for (const { id: lineId, productId, status } of bill?.lines ?? []) {
    if (productId !== line.id || status === 'cancelled') continue;
    await own.verticalPosService.cancelOrderLine({ ...ref, lineId, reason: 'Late' });
  }
  const before = costOfTable(month, table);
  table.lines = table.lines.filter((each) => each !== line);
  month.note(moment, owed(costOfTable(month, table) - before), line.isCooked ? {} : less(line.stock));
  month.changed(table, moment);
}

/** Changes a bill: the guests want more or fewer of what nobody has cooked yet, or the owner lets some of it go. */
async function revise(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const table = month.pick<Table>(moment, 'table');
  const known = table && (await own.verticalPosService.getOrder(refOf(moment, table)));
  if (!table || !known) return takeOrder(moment);
  const cart = own.createPosCart(month.branch.businessId);
  cart.resumeOperationalOrder(own.toRevise(known));
  const wanted = { ...table };
  const line = oneOf(uncooked(table.lines), random);
  if (random() < 0.4) {
    wanted.off = upTo(60, random) / 2;
    cart.setDiscount({ type: 'manual', kind: 'percentage', rate: wanted.off });
  } else if (line) {
    const dish = month.all<Dish>(moment, 'dish').find(({ id }) => id === line.id);
    const [inCart, another] = cart.view().cart.filter(({ productId }) => productId === line.id);
    if (!dish || !inCart || another) return serve(moment);
    const changed = order(moment, dish);
    cart.updateQty(posCartLineKey(inCart), changed.quantity);
    wanted.lines = table.lines.map((each) => (each === line ? changed : each));
  }
  if (costOfTable(month, wanted) < table.paid) return serve(moment);
  const view = cart.view();
  await own.reviseOrder({
    ...refOf(moment, table),
    cart: view.cart,
    details: own.detailsOfSale(view),
    before: view.takenUp,
  });
  month.note(
    moment,
    owed(costOfTable(month, wanted) - costOfTable(month, table)),
    stockOf(wanted.lines),
    less(stockOf(table.lines)),
  );
  Object.assign(table, wanted);
  month.changed(table, moment);
}

/** A guest pays a share, a senior less than that: the others owe nothing of it. */
async function payShare(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const left = (table: Table) => costOfTable(month, table) - table.paid;
  const table = month.pick<Table>(moment, 'table', (each) => left(each) > 20_000);
  if (!table) return takeOrder(moment);
  const share = upTo(left(table) / 500 - 1, random) * 500;
  const isSenior = random() < 0.4;
  const discount = isSenior ? { type: 'senior' as const, rate: 20, idNumber: 'OSCA-7' } : undefined;
  const off = isSenior ? share / 5 : 0;
  const guest = random() < 0.5 ? oneOf(customers, random) : undefined;
  const { payment, paid } = payFor(moment, share - off, guest?.id);
  const customer = guest && { customerId: guest.id, customerName: guest.name };
  const part = { share: pesos(share), discount, key: newUuid(), payment, customer };
  const sale = await own.payPart(refOf(moment, table), part, month.place);
  noteSale(moment, sale, {
    total: share - off,
    discount: off,
    paid,
    lines: [],
    customerId: guest?.id,
    ofOrder: table.id,
  });
  month.note(moment, owed(-share));
  table.paid += share;
  month.changed(table, moment);
}

/** Voids a share that another table's guest had paid. */
async function wrongGuest(moment: Moment): Promise<void> {
  const { month } = moment;
  const table = month.pick<Table>(moment, 'table', ({ paid }) => paid > 0);
  const receipt = table && oneShareOf(moment, table);
  if (!table || !receipt) return payShare(moment);
  await voidReceipt(moment, receipt, owed(receipt.share));
  table.paid -= receipt.share;
  month.changed(table, moment);
}

async function billOut(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const table = month.pick<Table>(moment, 'table', (each) => costOfTable(month, each) > each.paid);
  if (!table) return takeOrder(moment);
  const total = costOfTable(month, table) - table.paid;
  const cart = await resumed(moment, table);
  expect(cart.view().due).toBe(pesos(total));
  const { payment, paid } = payFor(moment, total);
  const sale = await own.settleCart(cart, payment, month.place);
  if (!sale) throw new Error('There was something to pay.');
  const discount = discountOf(table);
  noteSale(moment, sale, { total, discount, paid, lines: bare(table.lines), ofOrder: table.id });
  month.note(moment, owed(-total));
  month.end(table);
  month.keep(moment, { ...table, kind: 'left' });
}

/** Their goods left with the order, and not with the sale. */
const bare = (lines: readonly SoldLine[]): SoldLine[] => lines.map((line) => ({ ...line, stock: {} }));

/** Somebody takes a dish along, and something from the shelf with it. */
async function payAtCounter(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const dish = oneOf(month.all<Dish>(moment, 'dish'), random);
  if (!dish) return sell(moment);
  const cart = own.createPosCart(month.branch.businessId);
  const shelf = (await fillCart(moment, cart)).map((line) => ({ ...line, isCooked: false }));
  const cooked = order(moment, dish);
  await addToCart(own, month, cart, dish, cooked);
  const guest = random() < 0.5 ? oneOf(customers, random) : undefined;
  if (guest) cart.setCustomer({ id: guest.id, customerName: guest.name });
  const lines = [...shelf, cooked];
  const total = month.billed(sumOf(lines));
  const { payment, paid } = payFor(moment, total, guest?.id);
  const sale = await own.settleCart(cart, payment, month.place);
  if (!sale) throw new Error('There was something to pay.');
  const id = sale.operationalOrderId ?? '';
  noteSale(moment, sale, { total, paid, lines: bare(lines), customerId: guest?.id, ofOrder: id });
  month.note(moment, stockOf(lines));
  month.keep(moment, { kind: 'left', id, lines, paid: 0, off: 0 });
}

/** The guests come back: the bill was another table's. With nothing paid it is called off; else the rest is owed again. */
async function wrongTable(moment: Moment): Promise<void> {
  const { month } = moment;
  const table = month.pick<Thing & Omit<Table, 'kind'>>(moment, 'left');
  const receipt = month
    .all<Receipt>(moment, 'receipt')
    .find(({ ofOrder, lines }) => lines.length > 0 && ofOrder !== undefined && ofOrder === table?.id);
  if (!table || !receipt) return billOut(moment);
  month.end(table);
  if (table.paid === 0) return voidReceipt(moment, receipt, less(stockOf(uncooked(table.lines))));
  await voidReceipt(moment, receipt, owed(receipt.total));
  month.keep<Table>(moment, { ...table, kind: 'table' });
}

/** Dishes for tomorrow, paid in part. */
interface Ahead extends Thing {
  kind: 'ahead' | 'fetched';
  id: string;
  line: OrderedLine;
  paid: number;
  guest: string;
}

async function orderAhead(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const dish = oneOf(month.all<Dish>(moment, 'dish'), random);
  const guest = oneOf(customers, random);
  if (!dish || !guest) return sell(moment);
  const cart = own.createPosCart(month.branch.businessId);
  const line = order(moment, dish);
  await addToCart(own, month, cart, dish, line);
  cart.setCustomer({ id: guest.id, customerName: guest.name });
  const total = month.billed(line.amount);
  const deposit = upTo(total - 1, random);
  const day = { ...own.newSchedule(), deposit: pesos(deposit) };
  const { vertical } = month.trade;
  const details = own.readSchedule(day, { vertical, total: pesos(total), hasCustomer: true });
  if (typeof details === 'string') throw new Error(details);
  const { payment, paid } = payFor(moment, deposit);
  const sale = await own.logAdvanceOrder(cart, details, payment, month.place);
  const id = sale?.advanceOrderId;
  if (!id) throw new Error('There was a deposit.');
  noteSale(moment, sale, { total: deposit, paid, lines: [], customerId: guest.id, spent: 0, ofOrder: id });
  month.note(moment, owed(total - deposit));
  month.keep<Ahead>(moment, { kind: 'ahead', id, line, paid: deposit, guest: guest.id });
}

/** The points are those of all that was paid. */
async function fetchOrdered(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const ahead = month.pick<Ahead>(moment, 'ahead');
  if (!ahead) return orderAhead(moment);
  const { id, line, guest: customerId } = ahead;
  const whole = month.billed(line.amount);
  const total = whole - ahead.paid;
  const cart = await resumed(moment, ahead);
  expect(cart.view().due).toBe(pesos(total));
  const { payment, paid } = payFor(moment, total, customerId);
  const sale = await own.settleCart(cart, payment, month.place);
  if (!sale) throw new Error('There was something to pay.');
  const about = { total, paid, lines: bare([line]), customerId, spent: whole, ofOrder: id };
  noteSale(moment, sale, about);
  month.note(moment, owed(-total), line.stock);
  month.end(ahead);
  month.keep<Ahead>(moment, { ...ahead, kind: 'fetched' });
}

/** One of several was cold. It costs its points as well, and no others. */
async function complain(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const ahead = month.pick<Ahead>(moment, 'fetched', ({ line }) => line.quantity > 1);
  const receipt = month
    .all<Receipt>(moment, 'receipt')
    .find(({ ofOrder, lines }) => lines.length > 0 && ofOrder !== undefined && ofOrder === ahead?.id);
  if (!ahead || !receipt) return fetchOrdered(moment);
  const { line, guest } = ahead;
  const sale = await storedSale(moment, receipt);
  const item = sale.items.find(({ productId }) => productId === line.id);
  await own.returnGoods(
    sale,
    { quantities: { [item?.id ?? '']: 1 }, reason: 'Cold', restock: false },
    approvedBy('Nena'),
  );
  const whole = month.billed(line.amount);
  const worth = Math.round(whole / line.quantity);
  const points = pointsFor(whole - worth) - pointsFor(whole);
  const back = Math.min(worth, receipt.total);
  // The rest was paid ahead, and goes back with the receipt for that.
  month.note(moment, payBack(moment, receipt, back), owed(back - worth), { [`points ${guest}`]: points });
  month.end(ahead);
  month.end(receipt);
}

export const restaurant: Trade = {
  vertical: 'resto',
  shelf: [
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f11', name: 'Soft drink', unit: 'bottle', price: 3595 },
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f12', name: 'Chips', unit: 'pack', price: 2550 },
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f13', name: 'Coffee beans', unit: 'kg', price: 81_025 },
  ],
  supplies: [rice, pork],
  onTop: 10,
  async open(moment) {
    const { own, month } = moment;
    const { businessId } = month.branch;
    await own.saveBusinessProfile({ businessId, serviceChargeEnabled: true, serviceChargeRate: 10 });
    for (const { name, price, grams } of dishes) {
      const lines = await Promise.all(
        Object.entries(grams).map(async ([ingredient, each]) => {
          const [found] = await own.findIngredients(month.branch, ingredient);
          if (!found) throw new Error(`${ingredient} is in the stock.`);
          return { ...found, quantity: String(each) };
        }),
      );
      const typed = { ...own.blankDish, name, price: String(pesos(price)), station: 'kitchen' };
      const { id } = await own.saveDish(month.branch, undefined, { ...typed, recipe: { makes: '1', lines } });
      month.keep<Dish>(moment, { kind: 'dish', id, name, price, grams });
    }
  },
  isReady: async ({ own, month }) =>
    (await own.getBusinessProfile(month.branch.businessId)).serviceChargeEnabled === true &&
    (await own.pageMenu(month.branch, { after: null, limit: 9 })).records.length === dishes.length &&
    (await own.recipes.count({ businessId: month.branch.businessId })) === 2,
  acts: [
    takeOrder,
    takeOrder,
    takeOrder,
    serve,
    serve,
    callOff,
    ...[revise, revise],
    payShare,
    wrongGuest,
    billOut,
    billOut,
    payAtCounter,
    wrongTable,
    orderAhead,
    fetchOrdered,
    complain,
    ...[bookParty, countGuests, payForParty, payForParty, takeBackDeposit, callOffParty],
  ],
  async shown(own, { branch }) {
    const bills = await own.orders.find(branch, { where: "kind IN ('bill', 'advance', 'catering')" });
    return add(...bills.map((bill) => owed(Math.round(own.readOrder(bill).balance * 100))));
  },
};

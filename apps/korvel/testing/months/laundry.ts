import type { LaundryStage } from '@/apps/korvel/offline/orders/laundryStages';
import { newUuid } from '@/platform/values/newUuid';
import {
  costOf,
  customers,
  type Goods,
  type Moment,
  oneOf,
  pesos,
  type Thing,
  type Trade,
  units,
  upTo,
} from './month';
import {
  makeGood,
  noteSale,
  oneShareOf,
  payFor,
  type Receipt,
  returnAhead,
  type SoldLine,
  sell,
  soldOn,
  voidReceipt,
} from './sales';
import { add, type Sums } from './tally';

const powder = {
  id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f21',
  name: 'Powder',
  unit: 'kg',
  price: 0,
  stock: 900,
};

interface Service {
  name: string;
  unit: string;
  price: number;
  /** Per cent on top for a rush. */
  rush: number;
  /** The powder that each unit of the service uses up. */
  powder: number;
}
const services: readonly Service[] = [
  { name: 'Wash, dry, fold', unit: 'kg', price: 6075, rush: 35, powder: 0.05 },
  { name: 'Comforter', unit: 'pc', price: 18_010, rush: 15, powder: 0.2 },
  { name: 'Ironing', unit: 'pc', price: 2050, rush: 0, powder: 0 },
];

const STAGES: readonly LaundryStage[] = [
  'sorting',
  'washing',
  'drying',
  'folding_ironing',
  'quality_check',
  'ready',
];

interface Bag extends Thing {
  kind: 'bag';
  id: string;
  customerId: string;
  total: number;
  paid: number;
  lines: SoldLine[];
  powder: number;
  stage: number;
  /** Fetched, and not paid yet. */
  isGone?: boolean;
}

const owed = (amount: number): Sums => ({ 'owed for laundry': amount });

async function takeIn(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const offered = await own.listLaundryServices(month.branch);
  const first = oneOf(services, random) ?? services[0];
  const second = random() < 0.4 ? oneOf(services, random) : undefined;
  const wanted = [...new Set([first, second])].flatMap((each) => each ?? []);
  const isRush = random() < 0.3;
  const load = wanted.map((service) => {
    const found = offered.find(({ name }) => name === service.name);
    if (!found) throw new Error(`${service.name} is not offered here.`);
    const quantity = service.unit === 'kg' ? upTo(80, random) / 10 : upTo(4, random);
    return { service, found, quantity, amount: costOf(service.price, quantity) };
  });
  const customer = oneOf(customers, random) ?? customers[0];
  const id = newUuid();
  const ticket = await own.laundryTickets.receive({
    ...month.branch,
    id,
    isRush,
    customerId: customer?.id,
    customerName: customer?.name ?? '',
    services: load.map(({ found: service, quantity }) => ({ service, quantity })),
    promisedAt: `${moment.day}T20:00:00+08:00`,
  });
  const sum = load.reduce((all, { amount }) => all + amount, 0);
  const rush = isRush ? Math.max(...wanted.map((service) => service.rush)) : 0;
  const total = sum + costOf(sum, rush / 100);
  expect(ticket.total).toBe(pesos(total));
  const bag = month.keep<Bag>(moment, {
    kind: 'bag',
    id,
    total,
    paid: 0,
    stage: -1,
    customerId: customer?.id ?? '',
    lines: load.map(({ found, quantity, amount }) => ({ id: found.id, quantity, amount, stock: {} })),
    powder: load.reduce((all, { service, quantity }) => all + service.powder * quantity, 0),
  });
  month.note(moment, owed(total));
  if (random() < 0.3) await payAhead(moment, bag);
}

async function payAhead(moment: Moment, bag: Bag): Promise<void> {
  const { own, month, random } = moment;
  const { id, total, paid, customerId } = bag;
  const share = random() < 0.4 ? total - paid : upTo(total - paid, random);
  const { payment, paid: tenders } = payFor(moment, share);
  const ref = { ...month.branch, orderId: id };
  const sale = await own.payPart(ref, { share: pesos(share), key: newUuid(), payment }, month.place);
  noteSale(moment, sale, { total: share, paid: tenders, lines: [], customerId, ofOrder: id });
  bag.paid += share;
  month.note(moment, owed(-share));
  month.changed(bag, moment);
}

async function wrongBag(moment: Moment): Promise<void> {
  const { month } = moment;
  const bag = month.pick<Bag>(moment, 'bag', ({ paid }) => paid > 0);
  const receipt = bag && oneShareOf(moment, bag);
  if (!bag || !receipt) return takeIn(moment);
  await voidReceipt(moment, receipt, owed(receipt.share));
  bag.paid -= receipt.share;
  month.changed(bag, moment);
}

/** The next stage. Powder leaves when washing begins, whoever looks. */
async function goOn(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const bag = month.pick<Bag>(moment, 'bag', ({ stage }) => stage < STAGES.length - 1);
  if (!bag) return takeIn(moment);
  // A load goes through several hands in a day.
  for (const _step of [1, 2, 3]) {
    const stage = STAGES[bag.stage + 1];
    if (!stage) break;
    await own.laundryTickets.advance({ ...month.branch, orderId: bag.id, stage });
    bag.stage += 1;
    if (stage === 'washing') month.note(moment, { 'stock Powder': -units(bag.powder) });
  }
  month.changed(bag, moment);
}

async function handOut(moment: Moment): Promise<void> {
  const { own, month, random, day } = moment;
  const bag = month.pick<Bag>(moment, 'bag', ({ stage }) => stage === STAGES.length - 1);
  if (!bag) return goOn(moment);
  const { id, total, paid, customerId, lines } = bag;
  const isPaid = paid === total;
  if (isPaid || (!bag.isGone && random() < 0.2)) {
    await own.laundryTickets.handOut({ ...month.branch, orderId: id });
    if (isPaid) {
      // A receipt without money says what was washed.
      month.note(moment, ...lines.map((line) => soldOn(day, line)));
      return month.end(bag);
    }
    bag.isGone = true;
    return month.changed(bag, moment);
  }
  const { payment, paid: tenders } = payFor(moment, total - paid, customerId);
  const { sales } = await own.payTogether([id], payment, month.place);
  const [sale] = sales;
  if (!sale) throw new Error('There was something to pay.');
  const receipt = { total: total - paid, paid: tenders, lines, customerId, ofOrder: id };
  noteSale(moment, sale, receipt);
  month.note(moment, owed(paid - total));
  month.end(bag);
  month.keep(moment, { ...bag, kind: 'fetched' });
}

/** The wrong bag was paid: it is back on the shelf, and still washed. */
async function takeBackBag(moment: Moment): Promise<void> {
  const { month } = moment;
  const fetched = month.pick<Thing & Omit<Bag, 'kind'>>(moment, 'fetched');
  const receipt = month
    .all<Receipt>(moment, 'receipt')
    .find(({ ofOrder, lines }) => lines.length > 0 && ofOrder !== undefined && ofOrder === fetched?.id);
  if (!fetched || !receipt) return handOut(moment);
  await voidReceipt(moment, receipt, owed(receipt.total));
  month.end(fetched);
  month.keep<Bag>(moment, { ...fetched, kind: 'bag' });
}

/** A customer wants money back: of what they paid ahead, or for a load that came back grey. */
async function complain(moment: Moment): Promise<void> {
  const { month, random } = moment;
  const receipts = month.all<Receipt>(moment, 'receipt');
  const bag = random() < 0.5 ? month.pick<Bag>(moment, 'bag', ({ paid }) => paid > 0) : undefined;
  const ahead = bag && receipts.find(({ ofOrder, lines }) => ofOrder === bag.id && lines.length === 0);
  if (bag && ahead) {
    const amount = await returnAhead(moment, ahead);
    bag.paid -= amount;
    month.note(moment, owed(amount));
    return month.changed(bag, moment);
  }
  const fetched = month.pick<Thing & Omit<Bag, 'kind'>>(moment, 'fetched');
  const receipt = receipts.find(({ ofOrder, lines }) => lines.length > 0 && ofOrder === fetched?.id);
  if (!fetched || !receipt) return handOut(moment);
  await makeGood(moment, receipt);
  month.end(fetched);
}

export const laundry: Trade = {
  vertical: 'laundry',
  shelf: [
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f11', name: 'Sachet', unit: 'pc', price: 895 },
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f12', name: 'Clothes pins', unit: 'pack', price: 2450 },
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f13', name: 'Soda', unit: 'kg', price: 11_025 },
  ] satisfies Goods[],
  supplies: [powder],
  async open({ own, month: { branch } }) {
    for (const { name, unit, price, rush, powder: quantity } of services) {
      const { id } = await own.saveLaundryService({
        ...branch,
        name,
        pricingUnit: unit,
        unitPrice: pesos(price),
        rushSurchargePercent: rush,
        category: 'wash_dry_fold',
        minimumQuantity: 1,
        standardTurnaroundHours: 24,
      });
      if (quantity === 0) continue;
      const needs = { productId: powder.id, name: powder.name, unit: powder.unit, quantity, serves: 1 };
      await own.saveServiceConsumables(branch, id, [needs]);
    }
  },
  isReady: async ({ own, month }) => {
    const offered = await own.listLaundryServices(month.branch);
    // The price of a service in a rush comes after its usual one.
    const known = offered.filter(({ standardTurnaroundHours }) => standardTurnaroundHours !== undefined);
    return known.length === 3 && known.filter(({ usesSupplies }) => usesSupplies).length === 2;
  },
  acts: [takeIn, takeIn, goOn, goOn, goOn, handOut, handOut, takeBackBag, wrongBag, complain, sell],
  async shown(own, { branch }) {
    const open = await own.laundryTickets.listOpen(branch);
    return add(...open.map(({ balanceDue }) => owed(Math.round(balanceDue * 100))));
  },
};

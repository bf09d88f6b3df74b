import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { readHome } from '@/apps/korvel/services/dashboard/readHome';
import { newSchedule, readSchedule } from '@/apps/korvel/services/orders/advanceOrderRules';
import { saveOpenBill } from '@/apps/korvel/services/orders/bills/openBills';
import { payPart } from '@/apps/korvel/services/orders/bills/payPart';
import { settleCart } from '@/apps/korvel/services/orders/bills/settleCart';
import { logAdvanceOrder } from '@/apps/korvel/services/orders/logAdvanceOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { createPosCart, type PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import {
  newPaymentEntry,
  type PaymentEntry,
  readPayment,
} from '@/apps/korvel/services/pos/payments/paymentEntry';
import { cashSalesOf } from '@/apps/korvel/services/remittance/remittanceDocuments';
import { createDraft } from '@/apps/korvel/services/remittance/remittanceDrafts';
import { submitRemittance } from '@/apps/korvel/services/remittance/submitRemittance';
import { completeSalesTable } from '@/apps/korvel/services/reports/completeSales';
import { computeLiveReports } from '@/apps/korvel/services/reports/liveReports';
import { summaryOfDay } from '@/apps/korvel/services/sales/saleLists';
import { pageSalesHistory, summarizePeriod } from '@/apps/korvel/services/sales/salesHistory';
import { returnGoods, voidSale } from '@/apps/korvel/services/sales/takeBack';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { getBusinessProfile, saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { setClock } from '@/apps/korvel/testing/clock';
import { philippineBusinessDate, startOfBusinessDay } from '@/platform/values/businessDate';
import { roundMoney } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { exportedColumns } from './historyColumns';

const METHODS = { Cash: 'cash', GCash: 'gcash', Card: 'card', Check: 'check', Utang: 'utang' } as const;
type Paid = Partial<Record<(typeof METHODS)[keyof typeof METHODS], number>>;

const dish = { status: 'available', inventoryPolicy: 'direct', itemKind: 'menu_item', unit: 'pc' } as const;
const lumpia: PosProduct = { ...dish, id: 'lumpia', productId: 'lumpia', name: 'Lumpia', price: 120 };
const soda: PosProduct = { ...dish, id: 'soda', productId: 'soda', name: 'Soda', price: 40 };
const luz = { id: 'luz', customerName: 'Luz', phone: '09171234567' };

/** Two plates of lumpia and a soda for ₱280, and ₱28 for the service. */
async function open() {
  const branch = { businessId: newUuid(), branchId: 'main' };
  const place = { ...branch, businessVertical: 'resto' as const };
  await enterWorkplace({ userId: 'nena', ...place, role: 'owner' });
  const service = { serviceChargeEnabled: true, serviceChargeRate: 10 };
  await saveBusinessProfile({ businessId: branch.businessId, taxEnabled: false, ...service });
  await getBusinessProfile(branch.businessId);
  const bought = { ...branch, type: 'purchase', quantityDelta: 9, sourceId: 'market' } as const;
  await recordStock([
    { ...bought, productId: 'lumpia', unitCost: 32 },
    { ...bought, productId: 'soda', unitCost: 22 },
  ]);
  const cart = createPosCart(branch.businessId);
  cart.addProduct(lumpia);
  cart.updateQty(cart.view().cart[0]?.cartLineId ?? '', 2);
  cart.addProduct(soda);
  cart.setCustomer(luz);
  return { branch, place, cart };
}
type Shop = Awaited<ReturnType<typeof open>>;

function pay(due: number, entry: Partial<PaymentEntry> = {}) {
  const about = { due, customer: luz, creditTermDays: 30 };
  const payment = readPayment({ ...newPaymentEntry(), reference: '12', ...entry }, about);
  if ('problem' in payment) throw new Error(payment.problem);
  return payment;
}

const paidBy =
  (entry: Partial<PaymentEntry> = {}, change?: (cart: PosCart) => void) =>
  async ({ cart, place }: Shop) => {
    change?.(cart);
    await settleCart(cart, pay(cart.view().due, entry), place);
  };

const row = (method: 'cash' | 'gcash' | 'utang', amount: number) => ({
  id: method,
  method,
  amount,
  referenceNumber: '12',
});

async function payRest({ place }: Shop, orderId = '') {
  const order = await verticalPosService.getOrder({ ...place, orderId });
  const rest = createPosCart(place.businessId);
  if (order) rest.resumeOperationalOrder(order);
  await settleCart(rest, pay(rest.view().due, { method: 'gcash' }), place);
}

async function withDeposit(shop: Shop) {
  const { cart, place } = shop;
  const rules = { vertical: 'resto', total: cart.view().due, hasCustomer: true } as const;
  const details = readSchedule({ ...newSchedule(), deposit: 100 }, rules);
  if (typeof details === 'string') throw new Error(details);
  await payRest(shop, (await logAdvanceOrder(cart, details, pay(100), place))?.advanceOrderId);
}

async function byTwoGuests(shop: Shop) {
  const bill = await saveOpenBill(shop.cart, shop.place, { sends: true });
  const part = { share: 100, key: newUuid(), payment: pay(100) };
  await payPart({ ...shop.place, orderId: bill?.id ?? '' }, part, shop.place);
  await payRest(shop, bill?.id);
}

const seniors = (cart: PosCart) => cart.setDiscount({ type: 'senior', rate: 20, idNumber: 'SC-1' });
const reward = (cart: PosCart) =>
  cart.setCharge({ id: 'reward', label: 'Reward', amount: -20, receiptVisibility: 'line_item' });

/** What came in, what goes back for one plate of lumpia, and what for all that the last receipt has taken. */
const WAYS: ReadonlyArray<
  [name: string, pay: (shop: Shop) => Promise<void>, paid: Paid, forPlate: Paid, forAll?: Paid]
> = [
  ['cash', paidBy({ cash: '500' }), { cash: 308 }, { cash: 132 }],
  ['a card', paidBy({ method: 'card' }), { card: 308 }, { card: 132 }],
  ['a check', paidBy({ method: 'check' }), { check: 308 }, { check: 132 }],
  ['utang', paidBy({ method: 'utang' }), { utang: 308 }, { utang: 132 }],
  [
    'cash and GCash',
    paidBy({ rows: [row('cash', 100), row('gcash', 208)] }),
    { cash: 100, gcash: 208 },
    { cash: 100, gcash: 32 },
  ],
  ['cash, for a senior', paidBy({}, seniors), { cash: 246.4 }, { cash: 105.6 }],
  ['cash, less a reward', paidBy({}, reward), { cash: 286 }, { cash: 122.57 }],
  ['GCash, after a deposit', withDeposit, { cash: 100, gcash: 208 }, { gcash: 132 }, { gcash: 208 }],
  ['GCash, after another guest', byTwoGuests, { cash: 100, gcash: 208 }, { gcash: 132 }, { gcash: 208 }],
];

async function lastSale({ branch }: Shop) {
  const sale = (await salesLedger.find(branch, { order: 'created_at' })).at(-1);
  if (!sale) throw new Error('Nothing was sold.');
  return sale;
}

async function bringBack(shop: Shop, wanted: Readonly<Record<string, number>>) {
  const sale = await lastSale(shop);
  const quantities = Object.fromEntries(
    sale.items.map(({ id, productId = '' }) => [id, wanted[productId] ?? 0]),
  );
  await returnGoods(sale, { quantities, reason: 'Cold', restock: false }, approvedBy('Nena'));
}

const ACTS = {
  'is not taken back': async () => undefined,
  'has a plate less': (shop: Shop) => bringBack(shop, { lumpia: 1 }),
  'is refunded in two parts': async (shop: Shop) => {
    await bringBack(shop, { lumpia: 1 });
    await bringBack(shop, { lumpia: 1, soda: 1 });
  },
  'is voided': async (shop: Shop) => voidSale(await lastSale(shop), 'Wrong', approvedBy('Nena')),
};

/** Takes all the cash. What somebody else had to put into the drawer is over. */
async function handOver({ branch }: Shop) {
  const { expectedCash } = await cashDrawerService.readDrawer(branch);
  return submitRemittance({
    ...branch,
    idempotencyKey: newUuid(),
    expectedCash,
    actualRemittance: Math.max(0, expectedCash),
    recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
    overallReason: 'From her purse',
    varianceItems:
      expectedCash < 0 ? [{ type: 'unresolved_overage', amount: -expectedCash, title: 'Purse' }] : [],
  });
}

const sum = (amounts: readonly number[]) => roundMoney(amounts.reduce((all, each) => all + each, 0));
const less = (paid: Paid, back: Paid): Paid =>
  Object.fromEntries(
    Object.values(METHODS).map((method) => [method, roundMoney((paid[method] ?? 0) - (back[method] ?? 0))]),
  );

/** What each place says was taken on a day. */
async function toldOf({ branch }: Shop, day: string) {
  const days = { from: day, until: day };
  const period = {
    from: Date.parse(startOfBusinessDay(day)),
    until: Date.parse(startOfBusinessDay(day, 1)) - 1,
  };
  const { sales } = await computeLiveReports(branch, days);
  const { records: details } = await completeSalesTable(branch, days).page(null, 50);
  const { records: entries } = await pageSalesHistory(branch, { period });
  const inFile = (name: string) =>
    sum(entries.map((entry) => Number(exportedColumns.find(({ title }) => title === name)?.value(entry))));
  const shift = await summaryOfDay(branch, day);
  return {
    totals: [
      sales.netSales,
      sum(details.map(({ amount }) => amount)),
      inFile('Total'),
      (await summarizePeriod(branch, period)).total,
      shift.totalRevenue,
    ],
    ways: [
      less(sales.salesByMethod, sales.refundsByMethod),
      Object.fromEntries(Object.entries(METHODS).map(([name, method]) => [method, inFile(name)])),
    ],
    profits: [sales.profit ?? 0, sum(details.map(({ profit = 0 }) => profit))],
    discounts: [sales.discountTotal, inFile('Discount')],
    services: [sales.serviceChargeTotal, shift.serviceChargeTotal],
  };
}

type Act = keyof typeof ACTS;
type When = 'at once' | 'the next day';
const cases = WAYS.flatMap((way) =>
  (Object.keys(ACTS) as Act[]).flatMap((act) => {
    const times: When[] = act === 'is not taken back' ? ['at once'] : ['at once', 'the next day'];
    return times.map((when): [string, Act, When, typeof way] => [way[0], act, when, way]);
  }),
);

test.each(cases)('a bill paid by %s %s %s: every place says the same', async (_, act, when, way) => {
  const [, payBill, paid, forPlate, forAll = paid] = way;
  setClock('2026-11-02T10:00:00+08:00');
  const shop = await open();
  const day = philippineBusinessDate();
  await payBill(shop);
  const isLater = when === 'the next day';
  if (isLater) {
    await handOver(shop);
    setClock('2026-11-03T10:00:00+08:00');
    await enterWorkplace({ userId: 'ben', ...shop.place, role: 'owner' });
  }
  await ACTS[act](shop);
  const isVoid = act === 'is voided';
  const back = act === 'is not taken back' ? {} : act === 'has a plate less' ? forPlate : forAll;

  const expectDay = async (on: string, ways: Paid) => {
    const { totals, ways: told, ...others } = await toldOf(shop, on);
    const total = sum(Object.values(ways));
    expect({ totals, told }).toEqual({ totals: totals.map(() => total), told: told.map(() => ways) });
    for (const [name, [here, there]] of Object.entries(others))
      expect({ [name]: there }).toEqual({ [name]: here });
    return total;
  };
  // A voided sale has never been, on whichever day that is found out.
  await expectDay(day, less(paid, isLater && !isVoid ? {} : back));
  const today = philippineBusinessDate();
  const total = await expectDay(today, isLater ? less({}, isVoid ? {} : back) : less(paid, back));

  const cash = { came: isLater ? 0 : (paid.cash ?? 0), back: back.cash ?? 0 };
  const home = await readHome(shop.branch, ['reports.view', 'cash.view_actual', 'cash.manage']);
  expect([home.sales?.total, home.cash]).toEqual([
    total,
    expect.objectContaining({ total: roundMoney(cash.came - cash.back) }),
  ]);
  const account = await creditService.accountOf(shop.branch, luz.id);
  expect(account?.balance ?? 0).toBe((paid.utang ?? 0) - (back.utang ?? 0));
  // What is voided before it was handed over never lay there.
  const isGone = isVoid && !isLater;
  const counted = {
    sold: isGone ? cash.came - cash.back : cash.came,
    paidBack: isGone ? 0 : cash.back,
  };
  for (const count of [createDraft, () => handOver(shop)]) {
    expect(cashSalesOf(await count(shop.branch))).toMatchObject(counted);
  }
});

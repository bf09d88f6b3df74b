/*
 * Runs a small shop through two days of sales, returns, credit, stock moves and orders, and checks
 * after each act that all the places compared here tell the same number. The acts live in DAYS and
 * work through the same services on one shop made by openShop. After each act, toldOfNow and
 * toldOfDay collect every figure under the names of the places that tell it, and `apart` keeps the
 * figures on which places differ. No expected amounts are written down: agreement is the test, so
 * an error shared by all places would pass. Acts build on earlier ones, so their order matters.
 */
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessProfile, BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { balanceOf } from '@/apps/korvel/screens/customers/utang/utangViews';
import { exportedColumns } from '@/apps/korvel/screens/sales/historyColumns';
import { cashDrawerService, readDrawer } from '@/apps/korvel/services/cash/cashDrawerService';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { owedBy, totalsOwed } from '@/apps/korvel/services/customers/customerDebts';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { pageDebtors } from '@/apps/korvel/services/customers/debtors';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { readHome } from '@/apps/korvel/services/dashboard/readHome';
import { changeStock } from '@/apps/korvel/services/inventory/stockCommands';
import { readBranchesToday } from '@/apps/korvel/services/monitoring/monitorBranches';
import { newSchedule, readSchedule } from '@/apps/korvel/services/orders/advanceOrderRules';
import { settleCart } from '@/apps/korvel/services/orders/bills/settleCart';
import { logAdvanceOrder } from '@/apps/korvel/services/orders/logAdvanceOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { createPosCart, type PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import {
  newPaymentEntry,
  type PaymentEntry,
  readPayment,
} from '@/apps/korvel/services/pos/payments/paymentEntry';
import { findPosProduct } from '@/apps/korvel/services/pos/posCatalog';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { completeSalesTable } from '@/apps/korvel/services/reports/completeSales';
import { computeLiveReports } from '@/apps/korvel/services/reports/liveReports';
import {
  expensesTable,
  inventoryTable,
  type ReportTable,
  receiptsTable,
} from '@/apps/korvel/services/reports/reportTables';
import { readSpending } from '@/apps/korvel/services/reports/spendingFigures';
import {
  buildStatement58mmText,
  fullStatementOf,
} from '@/apps/korvel/services/reports/statements/customerStatement';
import { buildWeeklyReport } from '@/apps/korvel/services/reports/weeklyReportMail';
import { summaryOfDay } from '@/apps/korvel/services/sales/saleLists';
import { pageSalesHistory, summarizePeriod } from '@/apps/korvel/services/sales/salesHistory';
import { returnGoods, voidSale } from '@/apps/korvel/services/sales/takeBack';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { getBusinessProfile, saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { setClock } from '@/apps/korvel/testing/clock';
import { philippineBusinessDate, startOfBusinessDay } from '@/platform/values/businessDate';
import { readAmount, roundMoney } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';

/**
 * Rounded after adding, so that fractions such as 0.1 + 0.2 cause no false difference between
 * places.
 */
const sum = (amounts: readonly number[]) => roundMoney(amounts.reduce((all, each) => all + each, 0));

/**
 * Opens a business with two stocked products and one customer who has a credit account. The new
 * business id keeps the runs of the different trades apart. The workplace is entered before
 * anything is written.
 */
async function openShop(vertical: BusinessVerticalId, settings: Partial<BusinessProfile>) {
  const branch = { businessId: newUuid(), branchId: 'main' };
  const place = { ...branch, businessVertical: vertical };
  await enterWorkplace({ userId: 'nena', ...place, role: 'owner' });
  await saveBusinessProfile({ businessId: branch.businessId, ...settings });
  await getBusinessProfile(branch.businessId);
  // Filled in the order of the list below: rice is first, soap second. `fill` and `move` count on
  // rice being first.
  const goods: string[] = [];
  for (const [name, sellingPrice, costPrice] of [
    ['Rice', 52.5, 41.3] as const,
    ['Soap', 27.75, 18] as const,
  ]) {
    // Prices with centavos make rounding matter: 3 rice and a soap come to 157.50 + 27.75 = 185.25
    // before tax and charges.
    const listed = { ...branch, name, unit: 'pcs', categoryId: '', sellingPrice, costPrice };
    const { id: productId } = await createProduct(listed);
    await changeStock({ ...branch, productId }, { type: 'purchase', quantityDelta: 15, reason: 'Delivery' });
    goods.push(productId);
  }
  const luz = await customerService.createCustomer({ ...branch, customerName: 'Luz', phone: '09171234567' });
  // The limit leaves ample room for the small credit amounts used in the acts.
  const account = { ...branch, customerId: luz.id, customerName: 'Luz', creditLimit: 5000 };
  const { id: accountId } = await creditService.openAccount(account);
  return { branch, place, goods, luz, accountId };
}
type Shop = Awaited<ReturnType<typeof openShop>>;

/**
 * Builds a payment the way the till does, from typed fields. A reference is filled in beforehand
 * for any method, and fields in `entry` override the defaults. A refused entry throws at once, so
 * a faulty act is not mistaken for places that disagree.
 */
function pay(due: number, customer: Customer, entry: Partial<PaymentEntry> = {}) {
  const typed = { ...newPaymentEntry(), reference: '12', ...entry };
  const payment = readPayment(typed, { due, customer, creditTermDays: 30 });
  if ('problem' in payment) throw new Error(payment.problem);
  return payment;
}

/** Some rice and a soap, for Luz. */
async function fill({ branch, goods, luz }: Shop, rice: number): Promise<PosCart> {
  const cart = createPosCart(branch.businessId);
  for (const id of goods) {
    const product = await findPosProduct(branch, id);
    if (product) cart.addProduct(product, true);
  }
  // Must follow the loop: the first cart line is rice because rice was added first. The soap keeps
  // the quantity it was added with.
  cart.updateQty(cart.view().cart[0]?.cartLineId ?? '', rice);
  cart.setCustomer(luz);
  return cart;
}

/**
 * Makes an act that sells `rice` pieces of rice and a soap. `how` may be a function of the amount
 * due, for payments that have to be split to the exact centavo. `off` is a senior discount rate in
 * percent, with 0 for none.
 */
const sell =
  (rice: number, how: Partial<PaymentEntry> | ((due: number) => Partial<PaymentEntry>) = {}, off = 0) =>
  async (shop: Shop) => {
    const cart = await fill(shop, rice);
    if (off > 0) cart.setDiscount({ type: 'senior', rate: off, idNumber: 'SC-1' });
    // Read after the discount is set, so that the payment matches the reduced amount.
    const { due } = cart.view();
    const entry = typeof how === 'function' ? how(due) : how;
    await settleCart(cart, pay(due, shop.luz, entry), shop.place);
  };

/**
 * `place` is a position by time of creation: 0 is the oldest sale and -1 the latest. Throws when
 * there is no sale there, instead of letting an act do nothing.
 */
const saleAt = async ({ branch }: Shop, place: number) => {
  const sale = (await salesLedger.find(branch, { order: 'created_at' })).at(place);
  if (!sale) throw new Error('Nothing was sold.');
  return sale;
};
/**
 * Returns one piece of the sale's first item and puts it back into stock.
 */
const bringBack = (place: number) => async (shop: Shop) => {
  const sale = await saleAt(shop, place);
  const quantities = { [sale.items[0]?.id ?? '']: 1 };
  await returnGoods(sale, { quantities, reason: 'Wet', restock: true }, approvedBy('Nena'));
};
/**
 * Voids the whole sale, where bringBack undoes just a part.
 */
const takeBack = (place: number) => async (shop: Shop) =>
  voidSale(await saleAt(shop, place), 'Wrong', approvedBy('Nena'));
/**
 * The type does not set the direction; the sign of quantityDelta does, so wastage is passed as -1.
 * The rice is what moves.
 */
const move =
  (type: 'purchase' | 'wastage', quantityDelta: number) =>
  ({ branch, goods: [productId = ''] }: Shop) =>
    changeStock({ ...branch, productId }, { type, quantityDelta, reason: 'Counted' });

/**
 * Orders 2 rice and a soap ahead with a deposit of 50, and pays exactly that deposit. readSchedule
 * answers with a text when the details are refused, which is thrown here.
 */
async function orderAhead(shop: Shop) {
  const cart = await fill(shop, 2);
  const rules = { vertical: shop.place.businessVertical, total: cart.view().due, hasCustomer: true };
  const details = readSchedule({ ...newSchedule(), deposit: 50 }, rules);
  if (typeof details === 'string') throw new Error(details);
  await logAdvanceOrder(cart, details, pay(50, shop.luz), shop.place);
}
/**
 * Finds the order through the ledger entry that carries its id, so orderAhead has to come first.
 * The amount paid is whatever the resumed cart still has due, so the deposit needs no sum here.
 */
async function fetchOrdered(shop: Shop) {
  const sales = await salesLedger.find(shop.branch);
  const orderId = sales.find(({ advanceOrderId }) => advanceOrderId)?.advanceOrderId ?? '';
  const order = await verticalPosService.getOrder({ ...shop.branch, orderId });
  const cart = createPosCart(shop.branch.businessId);
  if (order) cart.resumeOperationalOrder(order);
  await settleCart(cart, pay(cart.view().due, shop.luz), shop.place);
}

const ice = { categoryId: 'supplies', categoryName: 'Supplies', description: 'Yelo', amount: 45.5 };
/**
 * One entry for each day, and its keys run in the order written. New acts cannot be slipped in
 * freely: `bringBack(-1)` means the latest sale, and the second day refers to the first day's
 * sales by position. There, 1 is the GCash sale and 0 the cash sale. Each key also names the act
 * in a failed test.
 */
const DAYS: ReadonlyArray<Readonly<Record<string, (shop: Shop) => Promise<unknown>>>> = [
  {
    cash: sell(3),
    GCash: sell(1, { method: 'gcash' }),
    'cash and utang': sell(2, (due) => ({
      rows: [
        { id: 'a', method: 'cash', amount: 60 },
        { id: 'b', method: 'utang', amount: roundMoney(due - 60) },
      ],
    })),
    'a senior': sell(2, {}, 20),
    'a part of it back': bringBack(-1),
    'a sale that was wrong': async (shop) => {
      // Sold first, so that -1 on the next line picks this sale and not the senior's.
      await sell(1)(shop);
      await takeBack(-1)(shop);
    },
    // Paid from the cash drawer, so it has to show in the expected cash as well as in the
    // expenses.
    ice: ({ branch }) =>
      expenseService.addExpense({
        ...branch,
        ...ice,
        date: philippineBusinessDate(),
        cashSource: 'cash_drawer',
      }),
    'a delivery': move('purchase', 4),
    'a torn bag': move('wastage', -1),
    'an order for tomorrow': orderAhead,
    'a payment of utang': ({ accountId }) => creditService.recordPayment(accountId, 20),
    'what was written down and paid by mistake': async ({ accountId }) => {
      // A charge and a payment are written and then both undone. The lines are found again by the
      // description "Ice" and the amount 12.5, so no other line on the account may use these; the
      // earlier payment of 20 does not match.
      await creditService.charge(accountId, 33.35, 'Ice', undefined, { sourceId: newUuid() });
      await creditService.recordPayment(accountId, 12.5);
      const lines = await creditService.listTransactions(accountId);
      for (const line of lines) {
        if (line.description === 'Ice') await creditService.cancelCharge(line, 'Wrong');
        else if (line.amount === 12.5) await creditService.takeBackPayment(line);
      }
    },
    'a mug for a point': ({ branch, luz }) =>
      loyaltyService.redeemPoints({ ...branch, customerId: luz.id, points: 1, reason: 'Mug' }),
  },
  {
    'a void of yesterday': takeBack(1),
    'rice of yesterday back': bringBack(0),
    'what was ordered': fetchOrdered,
  },
];

/**
 * Adds up one column of a table, found by its exact title. An unknown title counts as 0 for each
 * row. Just the first page of 100 rows is read, which is plenty for these two days but would cut
 * off a longer run.
 */
async function sumOf<R extends { id: string }>(table: ReportTable<R>, title: string): Promise<number> {
  const { records } = await table.page(null, 100);
  const column = table.columns.find((each) => each.title === title);
  return sum(records.map((row) => Number(column?.value(row) ?? 0)));
}

/**
 * Figure, then place, then the number told there. Undefined stands for a place that gave none.
 */
type Told = Record<string, Record<string, number | undefined>>;

/** What was sold and spent on a day, as each place tells it. */
async function toldOfDay(branch: BranchScope, day: string): Promise<Told> {
  // The same day in two forms: date texts for the reports and milliseconds for the history. The
  // end is one millisecond before the next day starts, so 2 November ends at 23:59:59.999
  // Philippine time.
  const days = { from: day, until: day };
  const period = {
    from: Date.parse(startOfBusinessDay(day)),
    until: Date.parse(startOfBusinessDay(day, 1)) - 1,
  };
  const { sales, spent } = await computeLiveReports(branch, days);
  const history = await summarizePeriod(branch, period);
  const { records: entries } = await pageSalesHistory(branch, { period });
  // Goes through the columns of the exported history, so the file's own values are compared and
  // not the summary's.
  const inFile = (name: string) =>
    sum(entries.map((entry) => Number(exportedColumns.find(({ title }) => title === name)?.value(entry))));
  const till = await summaryOfDay(branch, day);
  const { html } = await buildWeeklyReport(branch, days);
  // Takes the number from the table cell right after the named one: "PHP 185.25" is read as
  // 185.25, and a count without "PHP" works too. A change to the mail's labels or cell markup has
  // to be followed here.
  const mailed = (name: string) =>
    readAmount(new RegExp(`>${name}</td><td[^>]*>(?:PHP )?([^<]*)`).exec(html)?.[1] ?? 'none');
  // Adds up the receipts listed behind one figure of the report.
  const behind = (part: string) => sumOf(receiptsTable(branch, days, part, part), 'Amount');
  const complete = completeSalesTable(branch, days);
  // Each inner object must hold places that tell the very same quantity. A missing value differs
  // from a number, so `spent` being absent shows up as a difference rather than passing.
  return {
    'net sales': {
      reports: sales.netSales,
      'each day': sum(sales.dailySales.map(({ amount }) => amount)),
      history: history.total,
      'its file': inFile('Total'),
      'the complete file': await sumOf(complete, 'Revenue'),
      'the cash page': till.totalRevenue,
      mail: mailed('Net sales'),
    },
    'gross sales': {
      reports: sales.grossSales,
      'its list': await behind('sales'),
      history: sum(Object.values(history.byMethod)),
      mail: mailed('Gross sales'),
    },
    sales: { reports: sales.transactionCount, history: history.count, mail: mailed('Transactions') },
    refunds: {
      reports: sales.refundAmount,
      'its list': await behind('refunds'),
      history: history.refundAmount,
    },
    voids: { reports: sales.voidCount, history: history.voidCount, mail: mailed('Voided') },
    discounts: {
      reports: sales.discountTotal,
      'its list': await behind('discounts'),
      'file of the history': inFile('Discount'),
      mail: mailed('Discounts'),
    },
    'service charge': {
      reports: sales.serviceChargeTotal,
      'its list': await behind('charges'),
      'the cash page': till.serviceChargeTotal,
    },
    profit: { reports: sales.profit ?? 0, 'the complete file': await sumOf(complete, 'Profit') },
    expenses: {
      reports: spent?.total,
      'its tab': (await readSpending(branch, days)).total,
      'its list': await sumOf(expensesTable(branch, days), 'Amount'),
    },
  };
}

/** How the shop stands, as each place tells it. */
async function toldOfNow({ branch, goods, luz }: Shop): Promise<Told> {
  const { businessId, branchId } = branch;
  // Follows the test clock, so "today" moves on with the second day.
  const today = philippineBusinessDate();
  const home = await readHome(branch, getKorvelPermissions('owner'));
  const watcher = { businessId, userId: 'nena', ownBranchId: branchId };
  const [watched] = (await readBranchesToday(watcher, [{ id: branchId, branchName: 'Main' }])).branches;
  const { sales, inventory, loyalty } = await computeLiveReports(branch, { from: today, until: today });
  const { html } = await buildWeeklyReport(branch, { from: today, until: today });
  // A limit of 9 is enough, as the shop has a single customer.
  const debtors = (await pageDebtors(branch, { after: null, limit: 9 })).records;
  const paper = await buildStatement58mmText(await fullStatementOf(branch, luz));
  const [rice, soap] = await inventoryRepository.getMany(branch, goods);
  const drawers = await cashDrawerService.listBranchDrawers(businessId, branchId);
  // Home, the cash page, the separate drawers and the branch monitor reach the cash by different
  // calls, and the customer's debt is even read back from the printed statement. The mail has no
  // number for low goods, so its labels are counted: two of them split the text into three pieces,
  // giving 2.
  return {
    'sales of today': { reports: sales.netSales, Home: home.sales?.total, watched: watched?.sales.netSales },
    cash: {
      Home: typeof home.cash === 'object' ? home.cash.total : undefined,
      'the cash page': (await readDrawer(branch)).expectedCash,
      'each drawer': sum(drawers.map(({ expectedCash }) => expectedCash)),
      watched: watched?.expectedCash,
    },
    utang: {
      'her account': (await creditService.accountOf(branch, luz.id))?.balance,
      'her page': (await owedBy(branch, [luz.id])).get(luz.id)?.total ?? 0,
      'who owes': sum(debtors.map(balanceOf)),
      'all of it': (await totalsOwed(branch)).owed,
      'her statement': readAmount(/TOTAL +PHP ([\d.]+)/.exec(paper)?.[1] ?? 'none'),
    },
    points: {
      'her card': (await loyaltyService.getBalance(businessId, luz.id)).balance,
      reports: loyalty?.activePointBalance,
    },
    stock: {
      'the products': (rice?.currentStock ?? 0) + (soap?.currentStock ?? 0),
      reports: await sumOf(inventoryTable(branch), 'Stock'),
    },
    'low goods': {
      Home: home.stock?.low,
      reports: inventory?.lowStockCount,
      'its list': (await inventoryTable(branch, 'Low', 'low_stock').page(null, 9)).records.length,
      mail: html.split('>low stock<').length - 1,
      watched: watched?.stock.low,
    },
  };
}

/**
 * Keeps the figures told in more than one way. Places saying 185.25, 185.25 and 180 make a set of
 * two and stay; three equal values make a set of one and drop out. Undefined counts as a value of
 * its own, while 0 and -0 count as equal.
 */
const apart = (told: Told) =>
  Object.fromEntries(Object.entries(told).filter(([, places]) => new Set(Object.values(places)).size > 1));

/**
 * Three ways of pricing the same acts: no tax, tax added on top together with a 10% service
 * charge, and tax already within the price.
 */
const TRADES: ReadonlyArray<[BusinessVerticalId, Partial<BusinessProfile>]> = [
  ['retail', { taxEnabled: false }],
  [
    'cafe',
    {
      serviceChargeEnabled: true,
      serviceChargeRate: 10,
      taxEnabled: true,
      taxRate: 12,
      taxPriceMode: 'exclusive',
    },
  ],
  ['clinic', { taxEnabled: true, taxRate: 12, taxPriceMode: 'inclusive' }],
];

// Each trade runs as one test, because every act needs the state left by those before it.
test.each(TRADES)('after each act, every place tells the same number: %s', async (vertical, settings) => {
  // Set before the shop opens, so that the first deliveries fall on the first day too.
  setClock('2026-11-02T09:00:00+08:00');
  const shop = await openShop(vertical, settings);
  const days = ['2026-11-02', '2026-11-03'];
  for (const [index, acts] of DAYS.entries()) {
    // Each act gets its own hour, which keeps the sales in a clear order for saleAt. The first
    // day's 13 acts run from 10:00 to 22:00, so there is room for just one more before midnight.
    let hour = 9;
    for (const [name, act] of Object.entries(acts)) {
      hour += 1;
      setClock(`${days[index]}T${String(hour).padStart(2, '0')}:00:00+08:00`);
      await act(shop);
      // The act's name is compared along with the empty result, so that a failure says after which
      // act the places parted.
      expect([name, apart(await toldOfNow(shop))]).toEqual([name, {}]);
      // On the second day the first is checked again as well, since voiding or returning an older
      // sale could change that day's figures in some places and not in others.
      for (const day of days.slice(0, index + 1))
        expect([name, day, apart(await toldOfDay(shop.branch, day))]).toEqual([name, day, {}]);
    }
  }
});

import { newUuid } from '@/platform/values/newUuid';
import { centavos, customers, type Moment, oneOf, pesos, type Thing, units, upTo } from './month';
import type { Sums } from './tally';

// The acts of every shop beside selling.

const cashOut = ({ device }: Moment, amount: number): Sums => ({ [`drawer ${device}`]: -amount });

interface Spent extends Thing {
  kind: 'spent';
  id: string;
  part: 'expenses' | 'bills';
  amount: number;
  day: string;
  device: number;
  /** Has counted it. */
  handOver?: HandOver;
}

export async function spend(moment: Moment): Promise<void> {
  const { own, month, day, device, random } = moment;
  const amount = upTo(9000, random);
  const id = newUuid();
  const isBill = random() < 0.4;
  if (isBill) {
    const bill = await own.billService.addBill({
      ...month.branch,
      name: 'Meralco',
      amount: pesos(amount),
      dueDate: day,
    });
    await own.billService.markPaid(month.branch, bill.id, { cashSource: 'cash_drawer' });
    month.keep<Spent>(moment, { kind: 'spent', id: bill.id, part: 'bills', amount, day, device });
  } else {
    const ice = { ...month.branch, categoryId: 'supplies', categoryName: 'Supplies', description: 'Yelo' };
    await own.expenseService.addExpense({
      ...ice,
      id,
      amount: pesos(amount),
      date: day,
      cashSource: 'cash_drawer',
    });
    month.keep<Spent>(moment, { kind: 'spent', id, part: 'expenses', amount, day, device });
  }
  month.note(moment, { [`${day} ${isBill ? 'bills' : 'expenses'}`]: amount }, cashOut(moment, amount));
}

/** Deletes an expense that never was: the money is still in the drawer, or was handed over with it. */
export async function takeBackExpense(moment: Moment): Promise<void> {
  const { own, month, device } = moment;
  const spent = month.pick<Spent>(moment, 'spent', (each) => each.device === device);
  if (!spent) return spend(moment);
  const { id, part, amount, day, handOver } = spent;
  if (part === 'bills') await own.billService.deleteBill(month.branch, id);
  else await own.expenseService.deleteExpense(month.branch, id);
  month.note(moment, { [`${day} ${part}`]: -amount }, handOver ? {} : { [`drawer ${device}`]: amount });
  if (handOver) handOver.notSpent += amount;
  month.end(spent);
}

export async function moveCash(moment: Moment): Promise<void> {
  const { own, month, random, device } = moment;
  const amount = upTo(9000, random);
  const { posUnitId } = await own.tillOfDevice(month.branch.businessId, month.branch.branchId);
  const drawer = { ...month.branch, posUnitId };
  // A void that another till has paid may be here in half.
  const { expectedCash } = await own.cashDrawerService.readDrawer(drawer);
  const has = Math.min(month.known(device)[`drawer ${device}`] ?? 0, centavos(expectedCash));
  const isOut = random() < 0.4 && has >= amount;
  await own.recordCashMovement(drawer, isOut ? 'out' : 'in', { amount: pesos(amount), remarks: 'Change' });
  month.note(moment, { [`drawer ${device}`]: isOut ? -amount : amount });
}

/**
 * A customer's account, which only one device at a time can take: two that are apart would both take the
 * same.
 */
interface Account extends Thing {
  kind: 'account';
  customerId: string;
}

export const openAccounts = (moment: Moment): void => {
  for (const { id: customerId } of customers)
    moment.month.keep<Account>(moment, { kind: 'account', customerId });
};

export async function collect(moment: Moment): Promise<void> {
  const { own, month, random, device } = moment;
  const owedBy = (id: string) => month.least(device, `utang ${id}`);
  const account = month.pick<Account>(moment, 'account', ({ customerId }) => owedBy(customerId) > 0);
  if (!account) return spend(moment);
  const { customerId } = account;
  const amount = upTo(owedBy(customerId), random);
  const found = await own.creditService.accountOf(month.branch, customerId);
  await own.creditService.recordPayment(found?.id ?? '', pesos(amount));
  month.note(moment, { [`utang ${customerId}`]: -amount, [`drawer ${device}`]: amount });
  month.changed(account, moment);
}

export async function giveForPoints(moment: Moment): Promise<void> {
  const { own, month, device } = moment;
  const account = month.pick<Account>(
    moment,
    'account',
    ({ customerId }) => month.least(device, `points ${customerId}`) > 0,
  );
  if (!account) return spend(moment);
  const { customerId } = account;
  await own.loyaltyService.redeemPoints({ ...month.branch, customerId, points: 1, reason: 'Mug' });
  month.note(moment, { [`points ${customerId}`]: -1 });
  month.changed(account, moment);
}

export const SUPPLIER = '3e8f7a52-0c4e-4b7a-9e11-5a6b7c8d9e55';

interface Delivery extends Thing {
  kind: 'delivery';
  id: string;
  lines: Array<{ itemId: string; name: string; left: number; cost: number }>;
  total: number;
  isPaid: boolean;
  /** The worth of what came, and is on no bill yet. */
  unbilled: number;
}

/** Goods are ordered, come short, and the rest of them later, wherever somebody is. */
export async function buy(moment: Moment): Promise<void> {
  const { own, month, random, device } = moment;
  const goods = [...month.trade.shelf, ...(month.trade.supplies ?? [])];
  const known = month.pick<Delivery>(moment, 'delivery');
  const has = month.known(device)[`drawer ${device}`] ?? 0;
  if (known && random() < 0.3 && !known.isPaid && known.total <= has) {
    await own.purchaseOrderService.markPaid({ purchaseOrderId: known.id, paymentMethod: 'cash' });
    month.note(moment, cashOut(moment, known.total));
    known.isPaid = true;
    month.changed(known, moment);
    return;
  }
  const waiting = known?.lines.filter(({ left }) => left > 0) ?? [];
  if (known && waiting.length > 0 && random() < 0.7) {
    const come = waiting.map((line) => ({ line, quantity: upTo(line.left, random) }));
    await own.purchaseOrderService.receivePartial({
      purchaseOrderId: known.id,
      lines: come.map(({ line: { itemId }, quantity }) => ({ itemId, quantity })),
    });
    for (const { line, quantity } of come) {
      line.left -= quantity;
      known.unbilled += quantity * line.cost;
      month.note(moment, { [`stock ${line.name}`]: units(quantity) });
    }
    month.changed(known, moment);
    return;
  }
  const wanted = [oneOf(goods, random), oneOf(goods, random)].flatMap((each) => each ?? []);
  const lines = [...new Set(wanted)].map((each) => ({
    goods: each,
    orderedQty: upTo(20, random),
    unitCost: upTo(400, random) * 25,
  }));
  const { id, items } = await own.purchaseOrderService.createDraft({
    supplierId: SUPPLIER,
    items: lines.map(({ goods: { id: productId, name, unit }, orderedQty, unitCost }) => ({
      productId,
      productName: name,
      unit,
      orderedQty,
      unitCost: pesos(unitCost),
    })),
  });
  month.keep<Delivery>(moment, {
    kind: 'delivery',
    id,
    isPaid: false,
    unbilled: 0,
    total: lines.reduce((sum, { orderedQty, unitCost }) => sum + orderedQty * unitCost, 0),
    lines: lines.map(({ goods: { id: productId, name }, orderedQty: left, unitCost: cost }) => ({
      itemId: items.find((item) => item.productId === productId)?.id ?? '',
      name,
      left,
      cost,
    })),
  });
}

interface SupplierBill extends Thing {
  kind: 'bill';
  id: string;
  left: number;
}

/** The supplier asks for what came, however little of the order that is, and gets it in parts. */
export async function payBill(moment: Moment): Promise<void> {
  const { own, month, random, device, day } = moment;
  const bill = random() < 0.7 ? month.pick<SupplierBill>(moment, 'bill') : undefined;
  if (bill) {
    const amount = random() < 0.4 ? bill.left : upTo(bill.left, random);
    const has = month.known(device)[`drawer ${device}`] ?? 0;
    const fromDrawer = random() < 0.6 && amount <= has;
    const parts = [{ amount: pesos(amount), method: 'cash' as const }];
    const source = fromDrawer ? ('cash_drawer' as const) : ('external_cash' as const);
    await own.supplierBills.pay(month.branch, bill.id, parts, { key: newUuid(), cashSource: source });
    month.note(moment, { [`${day} bills`]: amount, 'owed to suppliers': -amount });
    if (fromDrawer) month.note(moment, cashOut(moment, amount));
    bill.left -= amount;
    if (bill.left === 0) month.end(bill);
    else month.changed(bill, moment);
    return;
  }
  const delivery = month.pick<Delivery>(
    moment,
    'delivery',
    ({ unbilled, isPaid }) => unbilled > 0 && !isPaid,
  );
  if (!delivery) return buy(moment);
  const { id } = await own.supplierBills.create({
    ...month.branch,
    supplierName: 'Dagupan Trading',
    billNumber: newUuid().slice(0, 8),
    amount: pesos(delivery.unbilled),
    billDate: day,
  });
  month.keep<SupplierBill>(moment, { kind: 'bill', id, left: delivery.unbilled });
  month.note(moment, { 'owed to suppliers': delivery.unbilled });
  delivery.unbilled = 0;
  month.changed(delivery, moment);
}

export async function throwAway(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const goods = oneOf(month.trade.shelf, random);
  if (!goods) return;
  const quantity = upTo(3, random);
  const change = { type: 'wastage' as const, quantityDelta: -quantity, reason: 'Wet' };
  await own.changeStock({ ...month.branch, productId: goods.id }, change);
  month.note(moment, { [`stock ${goods.name}`]: -units(quantity) });
}

interface HandOver extends Thing {
  kind: 'hand-over';
  id: string;
  device: number;
  expected: number;
  /** The cash that lay in the drawer in the morning. */
  float: number;
  day: string;
  short: number;
  /** The hand-over had counted that as gone. */
  notSpent: number;
  because?: 'expense' | 'customer_utang' | 'employee_cash_advance' | 'unresolved_shortage';
  customerId: string;
}

/** The first cash of a drawer, in the morning after it was handed over. */
export async function openDrawer(moment: Moment): Promise<void> {
  const { own, month, random, device } = moment;
  const { posUnitId } = await own.tillOfDevice(month.branch.businessId, month.branch.branchId);
  const drawer = { ...month.branch, posUnitId };
  if ((await own.cashDrawerService.readDrawer(drawer)).shiftId) return;
  const amount = upTo(20, random) * 5000;
  await own.cashDrawerService.setOpeningBalance(drawer, pesos(amount));
  // With what a refused hand-over has left there.
  const lies = month.known(device)[`float ${device}`] ?? 0;
  month.note(moment, { [`drawer ${device}`]: amount - lies, [`float ${device}`]: amount - lies });
}

const CAUSES = ['expense', 'customer_utang', 'employee_cash_advance', 'unresolved_shortage'] as const;

export async function handOver(moment: Moment, employeeId: string): Promise<void> {
  const { own, month, random, device, day } = moment;
  const { posUnitId } = await own.tillOfDevice(month.branch.businessId, month.branch.branchId);
  const { expectedCash } = await own.cashDrawerService.readDrawer({ ...month.branch, posUnitId });
  const known = month.known(device);
  const expected = known[`drawer ${device}`] ?? 0;
  expect(`${centavos(expectedCash)} in drawer ${device}`).toBe(`${expected} in drawer ${device}`);
  if (expected < 10_000) return;
  const short = random() < 0.5 ? upTo(40, random) * 100 : 0;
  const because = short > 0 ? oneOf(CAUSES, random) : undefined;
  const customerId = oneOf(customers, random)?.id ?? '';
  const { id } = await own.submitRemittance({
    ...month.branch,
    posUnitId,
    idempotencyKey: `${day} ${device}`,
    expectedCash,
    actualRemittance: pesos(expected - short),
    recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
    overallReason: short > 0 ? 'As it is tagged' : undefined,
    varianceItems: because
      ? [
          {
            type: because,
            amount: pesos(short),
            title: 'Missing',
            occurredOn: day,
            details: { customerId, employeeId },
          },
        ]
      : [],
  });
  const float = known[`float ${device}`] ?? 0;
  month.note(moment, {
    [`drawer ${device}`]: -expected,
    [`float ${device}`]: -float,
    'handed over': expected,
  });
  const done = month.keep<HandOver>(moment, {
    kind: 'hand-over',
    id,
    device,
    expected,
    float,
    day,
    short,
    because,
    customerId,
    notSpent: 0,
  });
  for (const spent of month.all<Spent>(moment, 'spent')) if (spent.device === device) spent.handOver ??= done;
}

/** The owner's evening: a shortage ends on a payslip, an expense, somebody's utang, or nowhere. */
export async function decide(moment: Moment, employeeId: string): Promise<void> {
  const { own, month, random } = moment;
  const { businessId } = month.branch;
  for (const each of month.all<HandOver>(moment, 'hand-over')) {
    const { id, device, expected, float, day, short, because, customerId } = each;
    month.end(each);
    if (random() < 0.1) {
      await own.reviewRemittance(businessId, id, { decision: 'disapprove_no_remittance' });
      for (const spent of month.all<Spent>(moment, 'spent')) {
        if (spent.handOver === each) spent.handOver = undefined;
      }
      month.note(moment, {
        [`drawer ${device}`]: expected + each.notSpent,
        [`float ${device}`]: float,
        'handed over': -expected,
      });
      continue;
    }
    const isDeducted = because === 'unresolved_shortage' && random() < 0.6;
    await own.reviewRemittance(businessId, id, {
      decision: isDeducted ? 'approve_payroll_deduction' : 'approve_no_deduction',
      payrollEmployeeId: employeeId,
    });
    if (because === 'expense') month.note(moment, { [`${day} expenses`]: short });
    if (because === 'customer_utang') month.note(moment, { [`utang ${customerId}`]: short });
    if (isDeducted || because === 'employee_cash_advance') {
      month.note(moment, { 'owed by staff': short, 'charged to staff': short });
    }
  }
}

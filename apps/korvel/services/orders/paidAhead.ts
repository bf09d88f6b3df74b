import { costOfLine } from '@/apps/korvel/offline/inventory/recipes/uses';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { discountWithin, lostOf, readOrder, standingPayments } from '@/apps/korvel/offline/orders/orderState';
import type { Order, OrderPayment } from '@/apps/korvel/offline/orders/types';
import { aheadOf } from '@/apps/korvel/offline/sales/saleFigures';
import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction, TransactionItem, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import { isSameMoney, roundMoney } from '@/platform/values/money';
import { isFulfilledByRelease } from './advanceOrderFulfillment';
import { changeOrder, findOrder, isMoneyAhead, orderRefOf } from './changeOrder';
import { partOfItem } from './orderedItems';

type Back = Pick<OrderPayment, 'amount' | 'allowance'>;

/**
 * Answers what money that goes back of a payment takes off its order. It is owed again, but for what the
 * guests got back who have gone, or for a cake that was fetched.
 */
export function backOfDeposit(
  order: Order,
  { transactionId: of, amount }: Pick<TransactionRefund, 'transactionId' | 'amount'>,
): Back {
  const { balance, isOpen, isCancelled, paper } = readOrder(order);
  const paid = order.payments.find((payment) => payment.id === of);
  const discount = paid ? discountWithin(paid, amount) : 0;
  const owed = roundMoney(balance + amount + discount);
  const isOnAccount = paper || order.kind === 'receivable' || isFulfilledByRelease(order);
  if (owed > 0 && !isOpen && !isCancelled && !isOnAccount) return { amount: -amount, allowance: owed };
  // Of money that was too much, nothing that would be owed again.
  const allowance = -roundMoney(Math.min(discount, Math.max(0, -balance - amount))) || undefined;
  return { amount: -amount, allowance };
}

/** Two tills may have paid back the same money: as in the reports, what went back beyond the receipt counts for nothing. */
const aheadBackOf = ({ ahead = 0, amount, due = amount }: TransactionRefund): number =>
  amount > 0 ? roundMoney((ahead * due) / amount) : ahead;

/** Lists the receipts of an order with what each has added to the money that was paid ahead, or taken off it, less what went back. */
async function aheadBySale(order: Order, together: Together) {
  const saleIds = standingPayments(order).flatMap(({ saleId }) => saleId ?? []);
  const sales = await salesLedger.getMany(order, saleIds, together);
  const refunds = await refundsLedger.find(
    order,
    { where: 'sale IN (SELECT value FROM json_each(?))', params: [JSON.stringify(saleIds)] },
    together,
  );
  return sales.map((sale) => {
    const own = refunds.filter(({ transactionId }) => transactionId === sale.id);
    const ahead = roundMoney(own.reduce((sum, refund) => sum - aheadBackOf(refund), aheadOf(sale)));
    return { sale, refunds: own, ahead };
  });
}

const sumOf = (known: ReadonlyArray<{ ahead: number }>) =>
  roundMoney(known.reduce((sum, { ahead }) => sum + ahead, 0));

/**
 * Answers how much of an order has yet to be earned. Below zero: so much was told as earned that nobody has paid or owes. A check that came
 * back has paid for nothing, and stays ahead.
 */
const openIn = (order: Order, known: ReadonlyArray<{ ahead: number }>) =>
  roundMoney(sumOf(known) + Math.max(0, readOrder(order).balance) - lostOf(order));

/** Tells so much more of the money of each sale as earned: nothing is left to be sold for it. */
async function tellEarned(
  earned: ReadonlyArray<{ sale: SaleTransaction; more: number }>,
  together: Together,
): Promise<void> {
  const updatedAt = new Date().toISOString();
  const kept = earned.flatMap(({ sale, more }): SaleTransaction[] => {
    const sum = roundMoney((sale.kept ?? 0) + more);
    return roundMoney(more) === 0 ? [] : [{ ...sale, kept: sum, updatedAt, syncStatus: 'pending' }];
  });
  await salesLedger.save(kept, together);
}

/** Tells the money as earned that the shop keeps of an order which was called off: nothing will be sold for it. */
export async function keepAhead(order: Order, together: Together): Promise<void> {
  const known = await aheadBySale(order, together);
  await tellEarned(
    known.map(({ sale, ahead }) => ({ sale, more: ahead })),
    together,
  );
}

/**
 * A receipt that said what was sold was voided, or its order called off. Where no other one does, all that customers have paid and did not
 * get back is ahead again, also what was let off the price of the goods.
 */
export async function tellAheadAgain(order: Order, together: Together): Promise<void> {
  const known = await aheadBySale(order, together);
  const { isCancelled, details } = readOrder(order);
  if (details.kept) return;
  const isSold = known.some(
    ({ sale }) => sale.advanceOrderPaymentKind !== 'deposit' && !(isCancelled && sale.advanceOrderItems),
  );
  if (isSold) return forgetOwed(order, together);
  const earned = known.map(({ sale, ahead }) => {
    const { total, discountTotal, refundedTotal = 0 } = sale;
    const whole = total + (isCancelled ? 0 : discountTotal);
    return { sale, more: ahead - (total > 0 ? (whole * Math.max(0, total - refundedTotal)) / total : 0) };
  });
  await tellEarned(earned, together);
}

/**
 * Tells on the receipt of a payment how much of it is earned by it: not what was earned before, with goods whose money went back, and all
 * that was ahead once it clears the order. Voided, it takes that along.
 */
export async function tellPaid(order: Order, saleId: string, together: Together): Promise<void> {
  const known = await aheadBySale(order, together);
  const more = openIn(order, known);
  const paid = known.find(({ sale }) => sale.id === saleId);
  const isCleared = paid?.sale.advanceOrderPaymentKind === 'settlement';
  if (paid && (isCleared || more < 0)) await tellEarned([{ sale: paid.sale, more }], together);
}

/**
 * Goods that were sold are earned, also while money is owed for them again that had gone back. Once nobody owes it any more, as the
 * goods came back or fewer guests come, it is not.
 */
export async function forgetOwed(order: Order, together: Together): Promise<void> {
  const known = await aheadBySale(order, together);
  const more = openIn(order, known);
  const sold = known.findLast(({ ahead }) => ahead < 0) ?? known.at(-1);
  if (sold && more < 0) await tellEarned([{ sale: sold.sale, more }], together);
}

/** Takes off the receipts of an order what they had named as sold, but for so much of each item. */
async function nameOnly(
  sales: readonly SaleTransaction[],
  leftOf: (item: TransactionItem) => number,
  together: Together,
): Promise<void> {
  const changed = sales.flatMap((sale): SaleTransaction[] => {
    const { advanceOrderItems: named = [], advanceOrderPaymentKind: kind } = sale;
    const left = kind === 'settlement' ? named.map((item) => Math.min(item.qty, leftOf(item))) : [];
    if (left.every((quantity, index) => quantity === named[index]?.qty)) return [];
    const advanceOrderItems = named.flatMap((item, index) => {
      const quantity = roundQuantity(left[index] ?? 0);
      return quantity > 0 ? partOfItem(item, quantity) : [];
    });
    return [{ ...sale, advanceOrderItems, updatedAt: new Date().toISOString(), syncStatus: 'pending' }];
  });
  await salesLedger.save(changed, together);
}

/** Goods came back without any money, as so much was still owed: no refund says so. */
export async function forgetReturned(
  order: Order,
  { returned, restock }: { returned: Readonly<Record<string, number>>; restock: boolean },
  together: Together,
): Promise<void> {
  const left = new Map(Object.entries(returned));
  const keep = (item: TransactionItem) => {
    const { id, qty } = item;
    // Broken goods have cost the shop as much as if they had been sold.
    if (!restock && costOfLine(item) !== undefined) return qty;
    const back = Math.min(qty, left.get(id) ?? 0);
    left.set(id, (left.get(id) ?? 0) - back);
    return qty - back;
  };
  const sales = (await aheadBySale(order, together)).map(({ sale }) => sale);
  await nameOnly(sales, keep, together);
}

/**
 * An order was called off, or fewer guests come, after a receipt had said what was sold: nobody gets that, and what customers have paid for
 * it is ahead again.
 */
async function forgetUnsold(order: Order, together: Together): Promise<void> {
  const { isCancelled, details } = readOrder(order);
  const known = await aheadBySale(order, together);
  const sales = known.map(({ sale }) => sale);
  const left = new Map<string, number>();
  const take = (key: string, all: number, quantity: number) => {
    const some = Math.min(quantity, left.get(key) ?? all);
    left.set(key, (left.get(key) ?? all) - some);
    return some;
  };
  if (isCancelled) {
    // What customers had brought back has its refund.
    const back = known.flatMap(({ refunds }) => refunds.flatMap(({ lineAllocations }) => lineAllocations));
    const backOf = (id: string) =>
      back.reduce((sum, line) => (line.transactionItemId === id ? sum + line.quantity : sum), 0);
    await nameOnly(sales, ({ id, qty }) => take(id, backOf(id), qty), together);
    await tellAheadAgain(order, together);
  } else if (order.kind === 'catering') {
    const { pax = 0 } = details;
    await nameOnly(sales, (dish) => take(dish.variantId || dish.productId, pax, dish.qty), together);
    await forgetOwed(order, together);
  }
}

/**
 * Whoever called a party off, or expected fewer guests, may have done so before the last receipt had come to their till. Then money goes back,
 * or is kept, and the receipts are looked at again.
 */
export const forgetUneaten = async (order: Order, together: Together): Promise<void> => {
  if (order.kind === 'catering') await forgetUnsold(order, together);
};

/**
 * Tills that were apart may each have told something else of the same receipt: one called the party off, the other paid it back. Whoever has
 * heard of both looks at it once more, and all of them find the same. Answers whether all receipts and refunds were here for that.
 */
export async function lookAgain(order: Order, together: Together): Promise<boolean> {
  const known = await aheadBySale(order, together);
  const isWhole = ({ sale, refunds }: (typeof known)[number]) =>
    isSameMoney(
      refunds.reduce((sum, { amount }) => sum + amount, 0),
      sale.refundedTotal ?? 0,
    );
  const paid = standingPayments(order).filter(({ saleId }) => saleId);
  if (known.length < paid.length || !known.every(isWhole)) return false;
  await forgetUnsold(order, together);
  const { balance, details } = readOrder(order);
  // What came in after that has to go back, and is not earned.
  if (details.kept && balance === 0) await keepAhead(order, together);
  return true;
}

/** Changes an order of which a receipt may have said already what was sold. */
export const changeSold: typeof changeOrder = (ref, plan, together) =>
  within(together, async (all) => {
    const order = await changeOrder(ref, plan, all);
    await forgetUnsold(order, all);
    return order;
  });

/**
 * Answers how much of a refund was paid for goods that are yet to be sold: it was no profit, and is no loss.
 * What is owed again is paid ahead again. What is too much is that also once the goods came back: then it is
 * lost, as they had been sold.
 */
export async function aheadIn(sale: SaleTransaction, amount: number, together: Together): Promise<number> {
  if (!isMoneyAhead(sale)) return 0;
  const order = await findOrder(orderRefOf(sale), together);
  if (!order) return amount;
  const { balance, isCancelled } = readOrder(order);
  const { allowance = 0 } = backOfDeposit(order, { transactionId: sale.id, amount });
  const left = Math.max(0, sumOf(await aheadBySale(order, together)));
  if (isCancelled) return Math.min(amount, left);
  // What nobody owes again was for goods that are sold.
  const taken = allowance > 0 ? Math.max(0, 0 - balance) : amount - allowance;
  const owedAgain = Math.min(taken, Math.max(0, balance + taken));
  return roundMoney(owedAgain + Math.min(taken - owedAgain, left));
}

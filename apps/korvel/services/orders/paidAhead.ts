import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { discountWithin, readOrder, standingPayments } from '@/apps/korvel/offline/orders/orderState';
import type { Order, OrderPayment } from '@/apps/korvel/offline/orders/types';
import { paidAheadOf } from '@/apps/korvel/offline/pos/cartTotals';
import { aheadOf } from '@/apps/korvel/offline/sales/saleFigures';
import type { Unsold } from '@/apps/korvel/offline/sales/salePart';
import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type {
  RefundLineAllocation,
  SaleTransaction,
  TransactionRefund,
} from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { allocationOf } from '@/apps/korvel/services/sales/rules/refunds';
import { roundMoney } from '@/platform/values/money';
import { isFulfilledByRelease } from './advanceOrderFulfillment';
import { findOrder, isMoneyAhead, orderRefOf } from './changeOrder';
import { moneyFor } from './orderPayments';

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
    const ahead = roundMoney(own.reduce((sum, { ahead = 0 }) => sum - ahead, aheadOf(sale)));
    return { sale, refunds: own, ahead };
  });
}

const aheadIn = (known: ReadonlyArray<{ ahead: number }>) =>
  roundMoney(known.reduce((sum, { ahead }) => sum + ahead, 0));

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
 * A receipt that said what was sold was voided. Where no other one does, all that customers have paid and did not get back is ahead
 * again, also what was let off the price of the goods.
 */
export async function tellAheadAgain(order: Order, together: Together): Promise<void> {
  const known = await aheadBySale(order, together);
  const isSold = known.some(({ sale }) => sale.advanceOrderPaymentKind !== 'deposit');
  if (isSold || readOrder(order).details.kept) return;
  const earned = known.map(({ sale, ahead }) => {
    const { total, refundedTotal = 0 } = sale;
    const whole = aheadOf({ ...sale, kept: 0 });
    return { sale, more: ahead - (total > 0 ? (whole * Math.max(0, total - refundedTotal)) / total : 0) };
  });
  await tellEarned(earned, together);
}

/**
 * Goods came back, and nobody owes `letOff` for them any more. What had to be paid again for them, since their receipt took off money
 * that went back later, was earned with them, and is not any longer.
 */
export async function forgetOwed(order: Order, letOff: number, together: Together): Promise<void> {
  const known = await aheadBySale(order, together);
  const owed = Math.min(letOff, -aheadIn(known));
  const sold = known.findLast(({ ahead }) => ahead < 0);
  if (sold && owed > 0) await tellEarned([{ sale: sold.sale, more: -owed }], together);
}

/** What a receipt has named of an order that was called off, and no refund yet: nobody gets it. */
function neverHandedOut(
  sale: SaleTransaction,
  refunds: readonly TransactionRefund[],
): RefundLineAllocation[] {
  const back = refunds.flatMap(({ lineAllocations }) => lineAllocations);
  return (sale.advanceOrderItems ?? []).flatMap((item) => {
    const known = back.filter(({ transactionItemId }) => transactionItemId === item.id);
    const quantity = roundQuantity(known.reduce((left, each) => left - each.quantity, item.qty));
    const amount = (item.lineTotal * quantity) / item.qty;
    return quantity > 0 ? allocationOf(item, { quantity, amount, restock: true }) : [];
  });
}

/**
 * Answers how much of a refund was paid for goods that are yet to be sold: it was no profit, and is no loss.
 * What is owed again is paid ahead again. What is too much is that also once the goods came back: then it is
 * lost, as they had been sold. Those of an order that was called off come back with the money.
 */
export async function unsoldIn(sale: SaleTransaction, amount: number, together: Together): Promise<Unsold> {
  if (!isMoneyAhead(sale)) return { ahead: 0 };
  const order = await findOrder(orderRefOf(sale), together);
  if (!order) return { ahead: amount };
  const { balance, isCancelled, details } = readOrder(order);
  const known = await aheadBySale(order, together);
  const own = known.find((each) => each.sale.id === sale.id);
  const goods = isCancelled && !details.kept && own ? neverHandedOut(own.sale, own.refunds) : [];
  if (goods.length > 0) {
    const worth = roundMoney(sale.total + paidAheadOf(sale));
    const held = roundMoney(moneyFor(order) - amount);
    return { ahead: roundMoney(Math.max(amount - worth, aheadIn(known) - held)), goods };
  }
  const { allowance = 0 } = backOfDeposit(order, { transactionId: sale.id, amount });
  // What nobody owes again was for goods that are sold.
  const taken = allowance > 0 ? Math.max(0, 0 - balance) : amount - allowance;
  const owedAgain = isCancelled ? 0 : Math.min(taken, Math.max(0, balance + taken));
  const tooMuch = Math.min(taken - owedAgain, Math.max(0, aheadIn(known)));
  return { ahead: roundMoney(owedAgain + tooMuch) };
}

import { discountWithin, readOrder, standingPayments } from '@/apps/korvel/offline/orders/orderState';
import type { Order, OrderPayment } from '@/apps/korvel/offline/orders/types';
import { aheadOf } from '@/apps/korvel/offline/sales/saleFigures';
import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { roundMoney } from '@/platform/values/money';
import { isFulfilledByRelease } from './advanceOrderFulfillment';
import { findOrder, isMoneyAhead, orderRefOf } from './changeOrder';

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

/** Answers how much of what was paid for an order no receipt for its goods has taken off yet. */
async function leftAhead(order: Order, together: Together): Promise<number> {
  const saleIds = standingPayments(order).flatMap(({ saleId }) => saleId ?? []);
  const sales = await salesLedger.getMany(order, saleIds, together);
  const refunds = await refundsLedger.find(
    order,
    { where: 'sale IN (SELECT value FROM json_each(?))', params: [JSON.stringify(saleIds)] },
    together,
  );
  const paid = sales.reduce((sum, sale) => sum + aheadOf(sale), 0);
  return refunds.reduce((sum, { ahead = 0 }) => sum - ahead, paid);
}

/**
 * Answers how much of a refund was paid for goods that are yet to be sold: it was no profit, and is no loss.
 * What is owed again is paid ahead again. What is too much is that also once the goods came back: then it is
 * lost, as they had been sold.
 */
export async function aheadIn(sale: SaleTransaction, amount: number, together: Together): Promise<number> {
  if (!isMoneyAhead(sale)) return 0;
  const order = await findOrder(orderRefOf(sale), together);
  if (!order) return amount;
  const { balance } = readOrder(order);
  const { allowance = 0 } = backOfDeposit(order, { transactionId: sale.id, amount });
  // What nobody owes again was for goods that are sold.
  const taken = allowance > 0 ? Math.max(0, 0 - balance) : amount - allowance;
  const owedAgain = Math.min(taken, Math.max(0, balance + taken));
  const tooMuch = Math.min(taken - owedAgain, Math.max(0, await leftAhead(order, together)));
  return roundMoney(owedAgain + tooMuch);
}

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
    return { sale, ahead: roundMoney(own.reduce((sum, { ahead = 0 }) => sum - ahead, aheadOf(sale))) };
  });
}

/** Tells the money as earned that the shop keeps of an order which was called off: nothing will be sold for it. */
export async function keepAhead(order: Order, together: Together): Promise<void> {
  const updatedAt = new Date().toISOString();
  const kept = (await aheadBySale(order, together)).flatMap(({ sale, ahead }): SaleTransaction[] => {
    const sum = roundMoney((sale.kept ?? 0) + ahead);
    return ahead === 0 ? [] : [{ ...sale, kept: sum, updatedAt, syncStatus: 'pending' }];
  });
  await salesLedger.save(kept, together);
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
  const { balance, isCancelled } = readOrder(order);
  const { allowance = 0 } = backOfDeposit(order, { transactionId: sale.id, amount });
  // What nobody owes again was for goods that are sold.
  const taken = allowance > 0 ? Math.max(0, 0 - balance) : amount - allowance;
  const owedAgain = isCancelled ? 0 : Math.min(taken, Math.max(0, balance + taken));
  const left = (await aheadBySale(order, together)).reduce((sum, { ahead }) => sum + ahead, 0);
  const tooMuch = Math.min(taken - owedAgain, Math.max(0, left));
  return roundMoney(owedAgain + tooMuch);
}

import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { roundMoney } from '@/platform/values/money';
import { isFulfilledByRelease } from './advanceOrderFulfillment';
import { findOrder, isMoneyAhead, orderRefOf } from './changeOrder';

/**
 * Answers how much of money that goes back nobody asks for again: the guests have gone, or the cake was
 * fetched.
 */
export function letOffBy(order: Order, amount: number): number {
  const { balance, isOpen, isCancelled, paper } = readOrder(order);
  const isOnAccount = paper || order.kind === 'receivable' || isFulfilledByRelease(order);
  return isOpen || isCancelled || isOnAccount ? 0 : Math.max(0, roundMoney(balance + amount));
}

/**
 * Answers how much of a refund was paid for goods that are yet to be sold: it was no profit, and is no loss.
 */
export async function aheadIn(sale: SaleTransaction, amount: number, together: Together): Promise<number> {
  if (!isMoneyAhead(sale)) return 0;
  const order = await findOrder(orderRefOf(sale), together);
  return order ? roundMoney(amount - letOffBy(order, amount)) : amount;
}

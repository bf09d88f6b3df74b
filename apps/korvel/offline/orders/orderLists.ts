import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { CENTAVO_TOLERANCE } from '@/platform/values/money';
import { readOrder } from './orderState';
import type { Order } from './records';

// Where staff look for an order, worked out when it is stored: a list of 50,000 opens as fast as one of 50.

export type OrderList = 'unbilled' | 'advance' | 'catering' | 'voided';
export type OrderStatus = 'draft' | 'open' | 'partially_paid' | 'paid' | 'voided';

/** What it is owed by now: nothing yet, a part, or all of it paid. */
export function orderStatusOf(order: Order): OrderStatus {
  const { isCancelled, paid, balance } = readOrder(order);
  if (isCancelled) return 'voided';
  if (paid > CENTAVO_TOLERANCE) return balance > CENTAVO_TOLERANCE ? 'partially_paid' : 'paid';
  return order.kind === 'bill' && order.sends.length > 0 ? 'open' : 'draft';
}

/** None for what was paid and has left: its sales stand for it. Other trades have lists of their own. */
export function orderListOf(order: Order): OrderList | undefined {
  const { isCancelled, isOpen } = readOrder(order);
  const { kind, payments } = order;
  if (kind !== 'bill' && kind !== 'advance' && kind !== 'catering' && kind !== 'online') return undefined;
  // Voided with its sale, which says why and by whom.
  if (isCancelled) return kind === 'bill' && payments.length > 0 ? undefined : 'voided';
  if (kind === 'catering') return 'catering';
  if (!isOpen) return undefined;
  return kind === 'advance' ? 'advance' : 'unbilled';
}

/** When it came into the list that it is in. */
export const listedAtOf = (order: Order): string =>
  (orderListOf(order) === 'voided' && order.changes.findLast(({ set }) => set.cancelled)?.at) ||
  order.createdAt;

export const searchTextOfOrder = (order: Order): string => {
  const { details, standing } = readOrder(order);
  const { number, customerName, tableLabel, customerPhone } = details;
  if (order.kind !== 'laundry') return searchForm(number, customerName, tableLabel);
  // Without its month, which all of a month's tags have.
  const tag = number.replace(/-\d{4}$/, '');
  return searchForm(tag, customerName, customerPhone, ...standing.map(({ line }) => line.name));
};

import { philippineMinute } from '@/platform/values/businessDate';
import { readOrder } from './orderState';
import type { Order } from './types';

/** When a visit begins, by the clinic's clock: "2026-03-02T09:00". Of somebody who just came, when they did. */
export function beginningOf(order: Order): string {
  const [first] = (readOrder(order).details.times ?? []).map(({ from }) => from).sort();
  return first ?? philippineMinute(order.createdAt).replace(' ', 'T');
}

/** When it is wanted: fetched, delivered, or on the table of a party. Empty for what is wanted now. */
export function wantedAtOf(order: Order): string | undefined {
  if (order.kind === 'clinic') return `${beginningOf(order)}:00+08:00`;
  const { readyAt, eventDate, servingStartTime = '00:00' } = readOrder(order).details;
  return readyAt ?? (eventDate && `${eventDate}T${servingStartTime}:00+08:00`);
}

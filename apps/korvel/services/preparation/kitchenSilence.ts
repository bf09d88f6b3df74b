import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { Branch } from '@/apps/korvel/services/orders/changeOrder';
import { preparationTicketsOf } from '@/apps/korvel/services/orders/preparationTickets';
import { hoursAgo } from './kitchenQueueService';

/** A display in reach confirms within a second. */
const SILENT_MS = 10_000;

/** A kitchen that cooks from slips confirms nothing. */
export const hasKitchenDisplay = async (branch: Branch): Promise<boolean> =>
  (await orders.count(branch, {
    where: "created_at >= ? AND json_array_length(value, '$.receipts') > 0",
    params: [hoursAgo()],
  })) > 0;

/** Answers from when on somebody should look after dishes that no display has confirmed. */
export function missedSince(order: Order): number | undefined {
  const waiting = preparationTicketsOf(order).filter(
    ({ status, receivedBy }) => status === 'queued' && receivedBy.length === 0,
  );
  return waiting.length > 0
    ? Math.min(...waiting.map(({ createdAt }) => Date.parse(createdAt))) + SILENT_MS
    : undefined;
}

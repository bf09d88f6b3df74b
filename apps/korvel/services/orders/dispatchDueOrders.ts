import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/records';
import { type Branch, changeOrder } from './changeOrder';
import type { OperationalOrder } from './operationalOrder';
import { verticalPosService } from './verticalPosService';

/** Nobody said when the kitchen starts: before noon of the day it is wanted. Who books an event says so, or sends it. */
const prepTimeOf = (
  { kind }: Order,
  { kitchenPrepAt, readyAt = '' }: ReturnType<typeof readOrder>['details'],
) => kitchenPrepAt ?? (kind === 'advance' ? `${readyAt.slice(0, 10)}T11:00:00+08:00` : '');

export function isAdvanceOrderDue(order: Order, now = Date.now()): boolean {
  const { isOpen, details, standing } = readOrder(order);
  const isCooked = standing.some(({ line }) => line.station);
  return isOpen && isCooked && order.sends.length === 0 && Date.parse(prepTimeOf(order, details)) <= now;
}

/**
 * Tells the kitchen of what was ordered ahead and has to be started by now: from then on it is an open bill. Every till of the
 * branch looks. Two that send the same at once have sent it once.
 */
export async function dispatchDueAdvanceOrders(branch: Branch): Promise<OperationalOrder[]> {
  const ahead = await orders.find(branch, {
    where: "is_open = 1 AND kind IN ('advance', 'catering')",
    order: 'due_at',
    limit: 500,
  });
  const sent: OperationalOrder[] = [];
  for (const { id: orderId } of ahead.filter((order) => isAdvanceOrderDue(order))) {
    const ref = { ...branch, orderId };
    try {
      sent.push(await verticalPosService.sendToPreparation(ref));
    } catch (failure) {
      // It is tried again the next time, by every till.
      const kitchenError =
        failure instanceof Error ? failure.message.slice(0, 280) : 'Kitchen dispatch failed';
      await changeOrder(ref, (order) =>
        readOrder(order).details.kitchenError === kitchenError
          ? {}
          : { changes: [{ set: { kitchenError } }] },
      );
    }
  }
  return sent;
}

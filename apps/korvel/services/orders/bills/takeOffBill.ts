import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { type Branch, findOrder, type OrderRef } from '@/apps/korvel/services/orders/changeOrder';
import { type OperationalOrder, operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import { owedLineIds } from '@/apps/korvel/services/orders/orderLines';
import { type RevisedOrder, reviseOrder } from '@/apps/korvel/services/orders/reviseOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { settleCart } from './settleCart';

/**
 * Guests who paid their parts may have paid for the whole bill once something was taken off it. Nobody pays a rest then, with which a
 * receipt would name what they had: this one does, over nothing.
 */
export async function nameWhatWasPaid(ref: OrderRef, order: OperationalOrder): Promise<void> {
  const { isOpen, status, amountPaid, vertical: businessVertical } = order;
  const stored = await findOrder(ref);
  if (isOpen || status === 'cancelled' || !(amountPaid > 0) || stored?.kind !== 'bill') return;
  if (owedLineIds(stored).length === 0) return;
  const { businessId, branchId } = ref;
  const cart = createPosCart(businessId);
  cart.resumeOperationalOrder(order);
  // What was taken off stays so, also where another till has written this receipt.
  await settleCart(cart, { payments: [], tendered: 0 }, { businessId, branchId, businessVertical }).catch(
    () => undefined,
  );
}

/** What guests had last week is no sale of today. */
const SOLD_LATELY_MS = 2 * 24 * 60 * 60 * 1000;
export const soldLately = (): string => new Date(Date.now() - SOLD_LATELY_MS).toISOString();

/**
 * Writes the receipts that name what guests had who paid their parts at tills that did not hear of each other: see `namedAtOf`. Whoever
 * closed such a bill by a change is writing that receipt, and others hear of the change first: hence the wait.
 */
export async function nameWhatPartsPaid({ businessId, branchId }: Branch, waitMs = 0): Promise<void> {
  const branch = { businessId, branchId };
  const deviceId = await getOrCreateDeviceId();
  const find = () =>
    orders.find(branch, { where: 'named_at = ? AND created_at >= ?', params: [deviceId, soldLately()] });
  if ((await find()).length === 0) return;
  await new Promise((resolve) => setTimeout(resolve, waitMs));
  for (const order of await find()) {
    await nameWhatWasPaid({ ...branch, orderId: order.id }, operationalOrderOf(order));
  }
}

/** Changes an open bill, and closes it where it is paid by that. */
export async function reviseBill(ref: Parameters<typeof reviseOrder>[0]): Promise<RevisedOrder> {
  const revised = await reviseOrder(ref);
  await nameWhatWasPaid(ref, revised.order);
  return revised;
}

/** Calls off a dish of an open bill, and closes it where it is paid by that. */
export async function cancelDish(
  ref: Parameters<typeof verticalPosService.cancelOrderLine>[0],
): Promise<OperationalOrder> {
  const order = await verticalPosService.cancelOrderLine(ref);
  await nameWhatWasPaid(ref, order);
  return order;
}

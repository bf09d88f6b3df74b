import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { withDueTurns } from '@/apps/korvel/offline/orders/stockTurns';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { nameWhatWasPaid, soldLately } from './bills/takeOffBill';
import { type Branch, findOrder, type OrderRef } from './changeOrder';
import { operationalOrderOf } from './operationalOrder';

/** The device whose step it is has done it by then, and told of it. Else it is off, or lost. */
const LEFT_TO_OTHERS_MS = 10 * 60_000;

/** When this device first saw that something was missing: no clock of a device that is lost decides about it. */
const seenAt = new Map<string, number>();

const recordTurns = (ref: OrderRef) =>
  writeTogether(async (together) => {
    const order = await findOrder(ref, together);
    if (!order) return;
    const next = await withDueTurns(order, { deviceId: await getOrCreateDeviceId() }, together);
    if (next === order) return;
    await orders.save([next], together);
    together.afterwards.add(() => requestOperationalSync('sale'));
  });

/**
 * Works out what another device has left undone: the goods of a dish that was called off and cooked at once, the receipt of a bill that
 * parts have paid. Two devices that do it have done it once.
 */
export async function finishForOthers(branch: Branch, now = performance.now()): Promise<void> {
  const lately = { params: [soldLately()] };
  // The stock of goods that were missed last month was counted since.
  const moving = await orders.find(branch, {
    ...lately,
    where: 'has_due_turns IS NOT NULL AND updated_at >= ?',
    limit: 100,
  });
  const unnamed = await orders.find(branch, {
    ...lately,
    where: 'named_at IS NOT NULL AND created_at >= ?',
  });
  const ids = new Set([...moving, ...unnamed].map(({ id }) => id));
  for (const id of seenAt.keys()) if (!ids.has(id)) seenAt.delete(id);
  const hasWaited = ({ id }: Order) => {
    const since = seenAt.get(id) ?? now;
    seenAt.set(id, since);
    return now - since >= LEFT_TO_OTHERS_MS;
  };
  for (const { id: orderId } of moving.filter(hasWaited)) await recordTurns({ ...branch, orderId });
  for (const order of unnamed.filter(hasWaited)) {
    await nameWhatWasPaid({ ...branch, orderId: order.id }, operationalOrderOf(order));
  }
}

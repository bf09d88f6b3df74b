import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import { reserveFoodOrderNumber } from '@/apps/korvel/services/pos/posOrderNumbers';
import { type Branch, changeOrder } from './changeOrder';

/** Older orders keep their numbers: nobody calls these out any more. */
const CALLED_MS = 2 * 24 * 60 * 60 * 1000;
/** How long the other tills wait for the one that gave the number to replace it. That one may be off. */
const OTHERS_WAIT_MS = 2 * 60_000;

/**
 * Finds numbers that were given twice. It runs after each change of an order: the plus keeps SQLite from
 * reading the numbers of all years in their order.
 */
export const GIVEN_TWICE = `SELECT number FROM orders
  WHERE business_id = ? AND branch_id = ? AND created_at >= ? AND number LIKE 'ORD-%'
  GROUP BY +number HAVING count(*) > 1`;

/**
 * Devices that the cloud had dealt no numbers yet may have called two tables the same. The older order keeps its number. Answers
 * how many got another.
 */
export async function reconcileDuplicateFoodOrderNumbers(
  { businessId, branchId }: Branch,
  now = Date.now(),
): Promise<number> {
  const branch = { businessId, branchId };
  const since = new Date(now - CALLED_MS).toISOString();
  const twice = await readRows<{ number: string }>(GIVEN_TWICE, [businessId, branchId, since]);
  const deviceId = await getOrCreateDeviceId();
  let renumbered = 0;
  for (const { number } of twice) {
    const same = await orders.find(branch, {
      where: 'number = ?',
      params: [number],
      order: 'created_at, id',
    });
    for (const order of same.slice(1)) {
      if (order.deviceId !== deviceId && Date.parse(order.createdAt) > now - OTHERS_WAIT_MS) continue;
      let next = await reserveFoodOrderNumber();
      while ((await orders.count(branch, { where: 'number = ?', params: [next] })) > 0) {
        next = await reserveFoodOrderNumber();
      }
      await changeOrder({ ...branch, orderId: order.id }, () => ({ changes: [{ set: { number: next } }] }));
      renumbered += 1;
    }
  }
  return renumbered;
}

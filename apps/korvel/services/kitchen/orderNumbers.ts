/*
 * Finds the next free order number of a branch by counting on from the higher of two sequences:
 * that of its newest stored order and that of the till. Numbers that fall to other devices or are
 * already taken are passed over, and the till's sequence is told of the result.
 */
import { operationalOrders } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { lastPosOrderSequence, skipPosOrderNumbers } from '@/apps/korvel/services/pos/posOrderNumbers';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fnv1a } from '@/platform/values/fnv1a';

/** Devices that don't hear each other take their numbers in turn, or two tables would have the same one. */
const DEVICES_APART = 10;
const LAST = 999_999;

const sequenceOf = (orderNumber = ''): number => Number(/^ORD-(\d{6})-\d{4}$/i.exec(orderNumber)?.[1] ?? 0);

/** "ORD-000042-1226": a number of the branch that this device may give out. */
export async function nextFoodOrderNumber(
  branch: { businessId: string; branchId: string },
  deviceId: string,
  together: Together,
): Promise<string> {
  const [latest] = await operationalOrders.select<{ order_number: string }>(
    'order_number',
    branch,
    { where: "order_number LIKE 'ORD-%'", order: 'created_at DESC', limit: 1 },
    together,
  );
  const [year = '', month = ''] = philippineBusinessDate().split('-');
  const before = sequenceOf(latest?.order_number);
  const atTill = lastPosOrderSequence();
  // A till sequence that has reached its end is left out, or the search would restart at 1.
  let sequence = atTill < LAST ? Math.max(before, atTill) : before;
  for (;;) {
    sequence = sequence >= LAST ? 1 : sequence + 1;
    // A device whose remainder is 4 goes from 42 to 44, and from there to 54.
    if (sequence % DEVICES_APART !== fnv1a(deviceId) % DEVICES_APART) continue;
    const number = `ORD-${String(sequence).padStart(6, '0')}-${month}${year.slice(-2)}`;
    const taken = { where: 'order_number = ?', params: [number] };
    if ((await operationalOrders.count(branch, taken, together)) > 0) continue;
    skipPosOrderNumbers(sequence);
    return number;
  }
}

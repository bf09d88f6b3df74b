import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { getDeviceModeSync } from '@/apps/korvel/services/workspace/deviceMode';
import { nameWhatPartsPaid } from './bills/takeOffBill';
import { type Branch, findOrder } from './changeOrder';
import { dispatchDueAdvanceOrders } from './dispatchDueOrders';
import { reconcileDuplicateFoodOrderNumbers } from './duplicateNumbers';
import type { OperationalOrder } from './operationalOrder';
import { preparationTicketsOf } from './preparationTickets';

type Listener = (order: OperationalOrder) => void;

/**
 * Orders that were sent while no sale screen was open. The next one hears of them, so that a kitchen without
 * a display gets its slip.
 */
let untold: OperationalOrder[] = [];
let listener: Listener | undefined;

/** Hears of the orders that this device has sent to the kitchen by itself. One screen does. */
export function onSentWhenDue(next: Listener): () => void {
  listener = next;
  for (const order of untold) next(order);
  untold = [];
  return () => {
    if (listener === next) listener = undefined;
  };
}

/**
 * All devices look for due orders at the same moment. After one step, a device has heard whether another one was faster.
 */
const STEP_MS = 3000;

/** The counter goes first, then a waiter's phone, then whoever looks at something else, maybe at home. */
const turnMs = () => (listener ? Number(getDeviceModeSync() === 'order_taker') : 2) * STEP_MS;

/** Whether this device has the ticket: if several were as fast as each other, one has it. */
async function isTicketOurs({ businessId, branchId }: Branch, orderId: string): Promise<boolean> {
  const [order, deviceId] = await Promise.all([
    findOrder({ businessId, branchId, orderId }),
    getOrCreateDeviceId(),
  ]);
  return (order ? preparationTicketsOf(order) : []).some(({ sourceDeviceId }) => sourceDeviceId === deviceId);
}

export async function sendWhatIsDue(branch: Branch): Promise<void> {
  const sent = await dispatchDueAdvanceOrders(branch, Date.now(), turnMs());
  if (sent.length > 0) await new Promise((resolve) => setTimeout(resolve, STEP_MS));
  for (const order of sent) {
    if (!(await isTicketOurs(branch, order.id))) continue;
    if (listener) listener(order);
    else untold.push(order);
  }
  await reconcileDuplicateFoodOrderNumbers(branch);
  await nameWhatPartsPaid(branch, STEP_MS);
}

import type { Branch } from './changeOrder';
import { dispatchDueAdvanceOrders } from './dispatchDueOrders';
import { reconcileDuplicateFoodOrderNumbers } from './duplicateNumbers';
import type { OperationalOrder } from './operationalOrder';

type Listener = (order: OperationalOrder) => void;

/** Sent while nobody stood at the sale screen: told to whoever opens it, so that a kitchen without a display gets its slip. */
let untold: OperationalOrder[] = [];
let listener: Listener | undefined;

/** What this device has sent to the kitchen by itself. One screen hears of it. */
export function onSentWhenDue(next: Listener): () => void {
  listener = next;
  for (const order of untold) next(order);
  untold = [];
  return () => {
    if (listener === next) listener = undefined;
  };
}

export async function sendWhatIsDue(branch: Branch): Promise<void> {
  for (const order of await dispatchDueAdvanceOrders(branch)) {
    if (listener) listener(order);
    else untold.push(order);
  }
  await reconcileDuplicateFoodOrderNumbers(branch);
}

import { levelsOf } from '@/apps/korvel/offline/inventory/stockLedger';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

/**
 * Lines whose batch was taken off the shelves while it lay in the cart: recalled, or thrown away. One that was only sold out is
 * what the customer holds.
 */
export async function recalledLines(scope: BranchScope, cart: readonly CartLine[]): Promise<CartLine[]> {
  const chosen = cart.filter(({ batchId }) => batchId);
  const levels = await levelsOf(scope, chosen);
  return chosen.filter(({ batchId = '' }, index) => {
    const lot = levels[index]?.lots[batchId];
    return lot && lot.quantity <= 0 && lot.received > lot.sold + lot.transferred;
  });
}

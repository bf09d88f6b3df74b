import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { openDish } from './readMenu';
import { saveDish } from './saveDish';

/**
 * Sells dishes by the kilo at the price that they have, or by the order again. What lies there was counted in something else, and
 * has to be weighed. Answers how many have changed.
 */
export async function sellByWeight(
  scope: BranchScope,
  productIds: readonly string[],
  isWeighed: boolean,
): Promise<number> {
  let changed = 0;
  for (const productId of productIds) {
    const opened = await openDish(scope, productId);
    if (!opened || Boolean(opened.typed.weight) === isWeighed) continue;
    const { typed } = opened;
    await saveDish(
      scope,
      opened,
      isWeighed
        ? { ...typed, stock: 'direct', unit: 'kg', onHand: '0', weight: { amount: '1', unit: 'kg' } }
        : { ...typed, stock: 'recipe', weight: undefined },
    );
    changed += 1;
  }
  return changed;
}

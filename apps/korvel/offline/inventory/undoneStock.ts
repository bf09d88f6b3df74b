import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { roundQuantity } from './stockCounts';
import {
  deliveryOf,
  levelsOf,
  lotsForMovement,
  recordStock,
  type StockItem,
  stockMovements,
} from './stockLedger';
import type { InventoryMovement, MovementInput } from './types';

// Goods that were received by mistake are missing in the next count. They leave the books once: with that count, or with their delivery
// as somebody undoes it, whichever comes first. Whatever the second one takes off again is given back.

const GIVEN_BACK = ':counted';

const movedSince = (item: BranchScope & StockItem, since: string, types: string, together: Together) =>
  stockMovements.find(
    item,
    {
      where: `item = ? AND created_at > ? AND type IN (${types})`,
      params: [item.variantId || item.productId, since],
      order: 'created_at',
    },
    together,
  );

/** How many of an item counts have found missing since its goods came. */
async function missingSince(
  item: BranchScope & StockItem,
  cameAt: string,
  together: Together,
): Promise<number> {
  const moved = await movedSince(item, cameAt, "'stock_count', 'adjustment', 'purchase'", together);
  const isCount = (movement: InventoryMovement) =>
    (movement.type === 'stock_count' || movement.counted !== undefined) &&
    (movement.countedAt ?? movement.createdAt) > cameAt;
  const found = moved.reduce((sum, movement) => {
    // Another unit says the same in other numbers.
    if (movement.unitFactor !== undefined) return sum * movement.unitFactor;
    return isCount(movement) || movement.sourceId?.endsWith(GIVEN_BACK) ? sum + movement.quantityDelta : sum;
  }, 0);
  return Math.max(0, roundQuantity(-found));
}

/** How many of an item lay in the books as somebody counted it, and have been undone since. What came again was only corrected. */
export async function undoneSince(
  item: BranchScope & StockItem,
  countedAt: string,
  together: Together,
): Promise<number> {
  const came = new Map<string, number>();
  for (const movement of await movedSince(item, countedAt, "'purchase'", together)) {
    const delivery = deliveryOf(movement);
    came.set(delivery, (came.get(delivery) ?? 0) + movement.quantityDelta);
  }
  return roundQuantity([...came.values()].reduce((sum, quantity) => sum - Math.min(0, quantity), 0));
}

/** A movement that takes goods off, and what gives back those of them that were gone already. */
export async function takenOffOnce(
  movement: MovementInput,
  gone: number,
  together: Together,
): Promise<MovementInput[]> {
  const { businessId, branchId, productId, variantId, quantityDelta, sourceId, createdBy } = movement;
  const twice = Math.min(gone, -quantityDelta);
  if (twice <= 0) return [movement];
  const [level] = await levelsOf(movement, [movement], together);
  const left = { ...movement, quantityDelta: roundQuantity(quantityDelta + twice) };
  const lots = (level && lotsForMovement(level, left)) ?? [];
  const item = { businessId, branchId, productId, variantId, createdBy };
  const back = { quantityDelta: twice, lots: [], sourceId: `${sourceId}${GIVEN_BACK}` };
  return [
    { ...movement, lots },
    { ...item, ...back, type: movement.type, reason: 'Was in the count already' },
  ];
}

/** Takes off the goods of a delivery or a purchase that somebody undoes. */
export async function undoStock(movement: MovementInput, cameAt: string, together: Together): Promise<void> {
  const missing = await missingSince(movement, cameAt, together);
  await recordStock(await takenOffOnce(movement, missing, together), together);
}

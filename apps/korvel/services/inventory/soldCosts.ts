import { madeOf } from '@/apps/korvel/offline/inventory/recipes/madeOf';
import { readStocked } from '@/apps/korvel/offline/inventory/recipes/stockedItems';
import { costOfUses } from '@/apps/korvel/offline/inventory/recipes/uses';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

type SoldLine = Omit<TransactionItem, 'id' | 'lineTotal'>;

/**
 * How many of what the cost on the price list is for are in one base unit: pieces that are cut are priced by the metre. A whole sheet that
 * was ordered online has its usual `length`.
 */
function pricedUnitsOf({ roofing, qty, baseQuantity = qty }: SoldLine, length = 1): number {
  if (!roofing) return length;
  return roofing.pricedPerMeter && baseQuantity > 0 ? (qty * roofing.lengthMeters) / baseQuantity : 1;
}

/**
 * The lines with what one of each takes out of stock, and what that costs now, since tomorrow both may be others: the average
 * in stock, else what the price list says. What nobody has said stays open.
 */
export async function withCosts<Line extends SoldLine>(
  scope: BranchScope,
  lines: readonly Line[],
  together: Together,
): Promise<Line[]> {
  const made = await madeOf(scope, lines, together);
  const stock = await readStocked(scope, lines, together);
  return lines.map((line, index) => {
    const { unitCost: known, listedCost, length } = stock(line);
    const ofGoods = listedCost === undefined ? known : listedCost * pricedUnitsOf(line, length);
    const { uses = [], recipeId } = made[index] ?? {};
    const unitCost = costOfUses(uses) ?? ofGoods;
    return {
      ...line,
      ...(unitCost !== undefined && { unitCost: roundQuantity(unitCost) }),
      ...(uses.length > 0 && { uses, recipeId }),
    };
  });
}

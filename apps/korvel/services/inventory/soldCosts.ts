import { madeOf } from '@/apps/korvel/offline/inventory/recipes/madeOf';
import { readStocked, type StockedItem } from '@/apps/korvel/offline/inventory/recipes/stockedItems';
import { costOfUses } from '@/apps/korvel/offline/inventory/recipes/uses';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

type SoldLine = Omit<TransactionItem, 'id' | 'lineTotal'>;

/**
 * What one base unit of a line costs. Pieces that are cut are priced by the metre; a whole sheet that was ordered online has its usual
 * `length`. A bill may be older than the unit in which the goods are counted now.
 */
function costOf(
  { roofing, qty, baseQuantity = qty, baseUnit }: SoldLine,
  { unitCost, listedCost, length = 1, unit, facts }: StockedItem,
): number | undefined {
  if (listedCost !== undefined && roofing?.pricedPerMeter && baseQuantity > 0) {
    return (listedCost * qty * roofing.lengthMeters) / baseQuantity;
  }
  const cost = listedCost === undefined ? unitCost : listedCost * (roofing ? 1 : length);
  return cost && cost * ((baseUnit && unitsIn(baseUnit, unit, facts)) || 1);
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
    const { uses = [], recipeId } = made[index] ?? {};
    const unitCost = costOfUses(uses) ?? costOf(line, stock(line));
    return {
      ...line,
      ...(unitCost !== undefined && { unitCost: roundQuantity(unitCost) }),
      ...(uses.length > 0 && { uses, recipeId }),
    };
  });
}

import { readStocked } from '@/apps/korvel/offline/inventory/recipes/stockedItems';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import { stockUnitsOf } from '@/apps/korvel/offline/purchasing/pieces';
import type { PurchaseOrderItem } from '@/apps/korvel/offline/purchasing/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';

const SAY_PACK =
  '{product} is counted in {stock} now. Say at the product how many {stock} one {unit} holds, then try again.';

/**
 * How many stock units one ordered unit is by now: the product may have changed its unit since. What was ordered as 5 boxes of 12
 * pieces comes as 60 pieces, or as 5 where boxes are counted.
 */
export async function countedNow(
  scope: BranchScope,
  items: readonly PurchaseOrderItem[],
  together: Together,
): Promise<
  (item: PurchaseOrderItem, as?: { each?: number; stockUnit?: string }) => { each: number; unit?: string }
> {
  const stocked = await readStocked(scope, items, together);
  return (item, { each = stockUnitsOf(item), stockUnit = item.stockUnit } = {}) => {
    const { unit: stock, facts } = stocked(item);
    if (!stock || !stockUnit || item.catalogSource === 'specified') return { each, unit: stockUnit };
    const factor = unitsIn(stockUnit, stock, facts);
    const now = factor === undefined ? unitsIn(item.unit, stock, facts) : each * factor;
    if (now === undefined) {
      const { productName: product, unit } = item;
      throw new UserActionError(fillText(SAY_PACK, { product, stock, unit }));
    }
    return { each: now, unit: stock };
  };
}

/** The line as it would be ordered today. */
export const inStockUnit = (
  item: PurchaseOrderItem,
  { each, unit }: { each: number; unit?: string },
): PurchaseOrderItem =>
  each === stockUnitsOf(item)
    ? item
    : {
        ...item,
        stockUnit: unit,
        purchasePackQuantity: each,
        purchasePackCost: item.unitCost ?? undefined,
      };

import { getLocalItemsByIds, getLocalProductsByIds } from '@/apps/korvel/offline/catalog/catalogSearch';
import { conversionBy, tiersLostIn } from '@/apps/korvel/offline/inventory/pricesInUnit';
import { readStocked } from '@/apps/korvel/offline/inventory/recipes/stockedItems';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { countedUnit } from '@/platform/values/countedUnit';
import { formatPrice } from '@/platform/values/money';

/** Says which prices in bulk would be lost if these items got another unit: it belongs to their products, with all their sizes. */
export async function bulkPricesLostIn(
  scope: BranchScope,
  itemIds: readonly string[],
  unit: string,
): Promise<string[]> {
  const chosen = await getLocalItemsByIds(scope, itemIds);
  const goods = await getLocalProductsByIds(
    scope,
    chosen.map(({ productId }) => productId),
  );
  const stocked = await readStocked(scope, goods);
  return goods.flatMap((item) => {
    const factor = unitsIn(item.unit, unit, stocked(item).facts);
    // Servings of a dish stay servings.
    if (factor === undefined || item.inventoryPolicy === 'recipe') return [];
    const lost = tiersLostIn(item, conversionBy(factor)).map(
      ({ minQuantity, unitLabel, unitPrice }) =>
        `${minQuantity}+ ${countedUnit(minQuantity, unitLabel || item.unit)} ${formatPrice(unitPrice)}`,
    );
    return lost.length > 0 ? `${item.name}: ${lost.join(', ')}` : [];
  });
}

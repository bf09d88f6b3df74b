import { getLocalItemsByIds, getLocalProductsByIds } from '@/apps/korvel/offline/catalog/catalogSearch';
import { conversionBy, tiersLostIn } from '@/apps/korvel/offline/inventory/pricesInUnit';
import { readStocked } from '@/apps/korvel/offline/inventory/recipes/stockedItems';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { namesOf } from '@/apps/korvel/services/imports/fileImport';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { formatPrice } from '@/platform/values/money';

/**
 * Says which prices in bulk would be lost if these items got another unit, which belongs to their products with all their sizes. Undefined:
 * none.
 */
export async function warnOfLostPrices(
  scope: BranchScope,
  itemIds: readonly string[],
  unit: string,
): Promise<string | undefined> {
  const chosen = await getLocalItemsByIds(scope, itemIds);
  const goods = await getLocalProductsByIds(
    scope,
    chosen.map(({ productId }) => productId),
  );
  const stocked = await readStocked(scope, goods);
  const lost = goods.flatMap((item) => {
    const factor = unitsIn(item.unit, unit, stocked(item).facts);
    // Servings of a dish stay servings, and a meter costs the same, however much is bought.
    if (factor === undefined || item.inventoryPolicy === 'recipe' || item.tracksMeters) return [];
    const prices = tiersLostIn(item, conversionBy(factor)).map(
      ({ minQuantity, unitLabel, unitPrice }) =>
        `${minQuantity} ${countedUnit(minQuantity, unitLabel || item.unit)} ${formatPrice(unitPrice)}`,
    );
    return prices.length > 0 ? `${item.name} (${prices.join(', ')})` : [];
  });
  if (lost.length === 0) return undefined;
  return fillText('Prices in bulk begin with a whole {unit}. These are lost for good: {prices}', {
    unit,
    prices: namesOf(lost),
  });
}

import type { PricedGoods, WholesaleTier } from '@/apps/korvel/offline/catalog/types';
import { getUnitRule, normalizeVerticalUnit } from '@/apps/korvel/offline/inventory/unitRules';

/** "pcs" and "piece" are one unit. */
function isSameUnit(a: string, b: string): boolean {
  if (normalizeVerticalUnit(a) === normalizeVerticalUnit(b)) return true;
  const [one, other] = [getUnitRule(a), getUnitRule(b)];
  return (
    one !== undefined && one.canonicalUnit === other?.canonicalUnit && one.multiplier === other.multiplier
  );
}

/** Whether the price of a tier is that of one base unit, and not of a box. */
export const isTierOfOne = (
  { unitLabel = '', baseUnitQuantity = 1 }: Pick<WholesaleTier, 'unitLabel' | 'baseUnitQuantity'>,
  baseUnit: string,
): boolean => baseUnitQuantity === 1 && (!unitLabel.trim() || isSameUnit(unitLabel, baseUnit));

/**
 * Answers what one base unit costs in bulk, and from how many on. Earlier versions kept the price of the
 * first tier there, also that of a whole box.
 */
export function wholesaleOfOne(
  { wholesalePrice, wholesaleMinQuantity, wholesaleTiers = [] }: Partial<PricedGoods>,
  baseUnit: string,
): Pick<PricedGoods, 'wholesalePrice' | 'wholesaleMinQuantity'> {
  const copied = wholesaleTiers.find(
    ({ unitPrice, minQuantity }) =>
      unitPrice === wholesalePrice && minQuantity === (wholesaleMinQuantity ?? 1),
  );
  if (!copied || isTierOfOne(copied, baseUnit)) return { wholesalePrice, wholesaleMinQuantity };
  const ofOne = wholesaleTiers.find((tier) => isTierOfOne(tier, baseUnit));
  return { wholesalePrice: ofOne?.unitPrice, wholesaleMinQuantity: ofOne?.minQuantity };
}

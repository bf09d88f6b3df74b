import { roundMoney } from '@/platform/values/money';

export type UnitDimension = 'weight' | 'volume' | 'count' | 'length' | 'time';

export interface UnitRule {
  canonicalUnit: string;
  dimension: UnitDimension;
  /** How many canonical units one unit is. */
  multiplier: number;
  /** In decimal places. */
  precision: number;
}

const named = (
  names: string,
  canonicalUnit: string,
  dimension: UnitDimension,
  multiplier: number,
  precision: number,
): Array<[string, UnitRule]> =>
  names.split(' ').map((name) => [name, { canonicalUnit, dimension, multiplier, precision }]);

export const UNIT_RULES: ReadonlyMap<string, UnitRule> = new Map([
  ...named('g gram grams', 'g', 'weight', 1, 3),
  ...named('kg kilogram kilograms', 'g', 'weight', 1000, 3),
  ...named('ml milliliter milliliters', 'ml', 'volume', 1, 3),
  ...named('l liter liters litre litres', 'ml', 'volume', 1000, 3),
  ...named('pc pcs piece pieces unit units', 'pc', 'count', 1, 3),
  ...named('m meter meters metre metres', 'm', 'length', 1, 4),
  ...named('cm', 'm', 'length', 0.01, 4),
  ...named('ft foot feet', 'm', 'length', 0.3048, 4),
  ...named('min minute minutes', 'min', 'time', 1, 2),
  ...named('hour hours', 'min', 'time', 60, 2),
]);

export const normalizeVerticalUnit = (unit: string): string => unit.trim().toLowerCase();

export const getUnitRule = (unit: string): UnitRule | undefined =>
  UNIT_RULES.get(normalizeVerticalUnit(unit));

const CANONICAL_DIMENSIONS = new Map<string, UnitDimension>([
  ['g', 'weight'],
  ['ml', 'volume'],
  ['pc', 'count'],
  ['m', 'length'],
]);

export const dimensionForCanonicalUnit = (unit: string): UnitDimension =>
  CANONICAL_DIMENSIONS.get(unit) ?? 'time';

export interface UnitConversion {
  fromUnit: string;
  /** A canonical unit. */
  toUnit: string;
  multiplier: number;
  dimensionalType?: UnitDimension;
  /** Between weight and volume, as only one item converts. */
  densityConversion?: boolean;
  itemId?: string;
  precision?: number;
}

export function validateUnitConversion(conversion: UnitConversion): {
  dimensionalType: UnitDimension;
  precision: number;
} {
  const { fromUnit, toUnit, multiplier } = conversion;
  if (!Number.isFinite(multiplier) || multiplier <= 0) {
    throw new Error('Unit conversion multiplier must be greater than zero.');
  }
  const source = getUnitRule(fromUnit);
  const target = dimensionForCanonicalUnit(toUnit);
  const declared = conversion.dimensionalType ?? source?.dimension ?? target;
  const hasDensity = conversion.densityConversion === true && Boolean(conversion.itemId);
  const isByDensity = (from: UnitDimension) =>
    hasDensity && [from, target].every((dimension) => dimension === 'weight' || dimension === 'volume');
  if (declared !== target && !isByDensity(declared)) {
    throw new Error(
      `Invalid ${declared}-to-${target} conversion. Weight/volume conversions require an item-specific density rule.`,
    );
  }
  if (source && source.dimension !== target && !isByDensity(source.dimension)) {
    throw new Error(`Cannot convert ${fromUnit} (${source.dimension}) to ${toUnit} (${target}).`);
  }
  const precision = conversion.precision ?? source?.precision ?? 3;
  if (!Number.isInteger(precision) || precision < 0 || precision > 6) {
    throw new Error('Unit precision must be between 0 and 6 decimal places.');
  }
  return { dimensionalType: target, precision };
}

export function roundUnitQuantity(quantity: number, decimals: number): number {
  const factor = 10 ** decimals;
  return Math.round((quantity + 2 ** -52) * factor) / factor;
}

/** The stock's cost after goods came in. Stock below zero counts as none: the goods set the average alone. */
export function weightedAverageCost(stock: {
  currentQuantity: number;
  currentAverageCost: number;
  receivedQuantity: number;
  receivedUnitCost: number;
}) {
  const { receivedQuantity, receivedUnitCost } = stock;
  if (!(receivedQuantity > 0 && receivedUnitCost >= 0)) {
    throw new Error('Received quantity and unit cost are invalid.');
  }
  const currentQuantity = Math.max(0, stock.currentQuantity);
  const quantity = currentQuantity + receivedQuantity;
  const value = currentQuantity * Math.max(0, stock.currentAverageCost) + receivedQuantity * receivedUnitCost;
  return {
    quantityOnHand: roundUnitQuantity(quantity, 6),
    averageUnitCost: Math.round((value / quantity) * 1_000_000) / 1_000_000,
    inventoryValue: roundMoney(value),
  };
}

export type MenuWeightUnit = 'g' | 'kg';

const GRAMS = { g: 1, kg: 1000 } as const;
const amountOf = (value: number) => (Number.isFinite(value) && value > 0 ? value : 0);

/** The price of a kilogram, where so much of it costs the price. */
export function menuWeightPriceFromBasis(price: number, amount: number, unit: MenuWeightUnit): number {
  const grams = amountOf(amount) * GRAMS[unit];
  return grams > 0 ? (amountOf(price) * GRAMS.kg) / grams : 0;
}

export const menuWeightPriceForQuantity = (
  pricePerKg: number,
  amount: number,
  unit: MenuWeightUnit,
): number => (amountOf(pricePerKg) * amountOf(amount) * GRAMS[unit]) / GRAMS.kg;

export const convertMenuWeightQuantity = (amount: number, from: MenuWeightUnit, to: MenuWeightUnit): number =>
  (amountOf(amount) * GRAMS[from]) / GRAMS[to];

/** The price as somebody would type it. */
export const formatMenuWeightPriceInput = (value: number): string => String(Number(value.toFixed(6)));

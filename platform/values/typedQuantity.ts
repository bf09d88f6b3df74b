import { readAmount } from './money';

/** A weight or a length: "1,5" is one and a half on many keyboards, and "2,438" m are a sheet of eight feet. */
export function readMeasure(text: string): number | undefined {
  const value = Number(text.trim().replace(',', '.'));
  return text.trim() && Number.isFinite(value) && value > 0 ? toFourDecimals(value) : undefined;
}

/** How many of something: "1,000" nails are a thousand. */
export function readQuantity(text: string): number | undefined {
  const value = readAmount(text);
  return value > 0 ? toFourDecimals(value) : readMeasure(text);
}

/** Writes a quantity to four decimals, as short as it goes. */
export const writeQuantity = (quantity: number): string => String(Number(quantity.toFixed(4)));

const toFourDecimals = (value: number) => Math.round(value * 10_000) / 10_000;

/** Grams as they are typed, in kilograms; undefined where they come to nothing. */
export function kilosOfGrams(text: string): number | undefined {
  const grams = Number(text.trim().replaceAll(',', '.'));
  return Number.isFinite(grams) && toFourDecimals(grams / 1000) > 0
    ? toFourDecimals(grams / 1000)
    : undefined;
}

/** "₱50 worth of rice." Commas group thousands here. */
export function kilosOfPesos(text: string, pricePerKilo: number): number | undefined {
  const pesos = Number(text.trim().replaceAll(',', ''));
  const kilos = pricePerKilo > 0 ? toFourDecimals(pesos / pricePerKilo) : 0;
  return Number.isFinite(kilos) && kilos > 0 ? kilos : undefined;
}

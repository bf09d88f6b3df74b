/** "1,5" is one and a half on many keyboards; no shop sells fifteen hundred by typing a comma. */
export function readQuantity(text: string): number | undefined {
  const value = Number(text.trim().replace(',', '.'));
  return text.trim() && Number.isFinite(value) && value > 0 ? Math.round(value * 10_000) / 10_000 : undefined;
}

/** To four decimals, as short as it goes. */
export const writeQuantity = (quantity: number): string => String(Number(quantity.toFixed(4)));

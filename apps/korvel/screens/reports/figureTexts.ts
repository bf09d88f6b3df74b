import { formatPeso } from '@/platform/values/money';

export const numbers = new Intl.NumberFormat('en-PH', { maximumFractionDigits: 2 });

/** Undefined could not be read: it is no zero. */
export const countText = (count: number | undefined) =>
  count === undefined ? undefined : numbers.format(count);
export const moneyText = (amount: number | undefined) =>
  amount === undefined ? undefined : formatPeso(amount);
export const unlessNone = <T extends string>(count: number | undefined, tone: T): T | undefined =>
  count ? tone : undefined;

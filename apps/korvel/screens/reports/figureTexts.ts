/*
 * Turns figures into display text or a tone, handing undefined on.
 */
import { formatNumber } from '@/platform/values/formatNumber';
import { formatPeso } from '@/platform/values/money';

/** Undefined could not be read: it is no zero. */
export const countText = (count: number | undefined) =>
  count === undefined ? undefined : formatNumber(count, 2);
export const moneyText = (amount: number | undefined) =>
  amount === undefined ? undefined : formatPeso(amount);
/**
 * Zero and undefined both give no tone; a count of 3 gives `tone`.
 */
export const unlessNone = <T extends string>(count: number | undefined, tone: T): T | undefined =>
  count ? tone : undefined;

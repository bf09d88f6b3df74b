import { philippineBusinessDate } from '@/platform/values/businessDate';

/** An expiry is a date or a short label from the package ("Batch A7"); blank is none. */
export function isValidInventoryExpiry(text: string | undefined): boolean {
  const label = (text ?? '').trim();
  return label.length <= 48 && /^[\p{L}\p{N}\s.,/-]*$/u.test(label);
}

const MONTHS = [
  ...['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'],
  ...['ene', 'peb', 'mar', 'abr', 'may', 'hun', 'hul', 'ago', 'set', 'okt', 'nob', 'dis'],
];

/** What packages have before the date. */
const BEFORE_DATE = /^(exp[a-z]*|best before|best by|use by|bbe?)[\s.-]*(date\b)?/i;

/** 0 for what is no month. */
const monthCalled = (word: string) => (MONTHS.indexOf(word.slice(0, 3).toLowerCase()) % 12) + 1;

/** Reads the first number as the month, as people here write it, unless it is above 12. */
const inOrder = ([first = 0, second = 0]: readonly number[]): [month: number, day: number] =>
  first > 12 ? [second, first] : [first, second];

/**
 * The last day on which goods are good, however their expiry is written: "12/31/2026", "31 Dis 2026", or as on the box, where
 * "11/2026" and "EXP NOV 26" are the last day of that month. Undefined for a label that names no such day. The cloud answers the
 * same (`korvel.expiry_day`).
 */
export function expiryDay(expiry = ''): string | undefined {
  const written = expiry.trim();
  const typed = /^\d{4}-\d\d-\d\d/.exec(written)?.[0] ?? written.replace(BEFORE_DATE, '');
  const parts = typed.match(/\p{L}+|\d+/gu) ?? [];
  const [year = ''] = parts.splice(/^\d{4}$/.test(parts[0] ?? '') ? 0 : -1, 1);
  const hasDay = parts.length === 2;
  // Two numbers may as well be a day and its month: nothing on a shelf is from before 2020.
  const isYear = hasDay ? /^([12]\d)?\d\d$/.test(year) : /^(20)?[2-9]\d$/.test(year);
  if (!isYear || parts.length > 2) return undefined;
  const named = parts.findIndex((part) => monthCalled(part) > 0);
  const [month, day] =
    named < 0 ? inOrder(parts.map(Number)) : [monthCalled(parts[named] ?? ''), Number(parts[1 - named])];
  const inFull = year.length === 2 ? `20${year}` : year;
  const lastDay = new Date(Date.UTC(Number(inFull), month, 0)).getUTCDate();
  const isReal = month >= 1 && month <= 12 && (!hasDay || (day >= 1 && day <= lastDay));
  const two = (part: number) => String(part).padStart(2, '0');
  return isReal ? `${inFull}-${two(month)}-${two(hasDay ? day : lastDay)}` : undefined;
}

/** An expiry as somebody has typed it, in the form in which it is kept: a label that is no day stays as it is. */
export const writtenExpiry = (text: string): string => expiryDay(text) ?? text.trim();

/** Goods are good on their last day. */
export const isExpired = (expiry: string | undefined, today = philippineBusinessDate()): boolean =>
  (expiryDay(expiry) ?? today) < today;

/** Sorts by what expires first; what names no day comes last. */
export const byExpiry = (a: string | undefined, b: string | undefined): number =>
  (expiryDay(a) ?? '9999').localeCompare(expiryDay(b) ?? '9999');

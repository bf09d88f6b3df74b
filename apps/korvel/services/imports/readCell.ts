import { phoneDigits } from '@/platform/values/phoneNumbers';

const EXPONENT = /^(\d)(?:[.,](\d+))?E\+(\d+)$/i;

/**
 * Long numbers come out of a spreadsheet as "4.80E+12", without their last digits, or as "4800016641234.00". Undefined where digits
 * are gone.
 */
export function readCode(text: string): string | undefined {
  const [, first = '', decimals = '', exponent] = EXPONENT.exec(text) ?? [];
  if (exponent) return decimals.length === Number(exponent) ? first + decimals : undefined;
  return text.replace(/^(\d{8,})[.,]0+$/, '$1');
}

/** A spreadsheet takes the zero off the start of a phone, and the plus off "+63". */
export function readPhone(text: string): string | undefined {
  const code = readCode(text);
  return code && /^(63)?9\d{9}$/.test(code) ? phoneDigits(code) : code;
}

const NOBODY = /^(n[\s./]*a\.?|none|wala|-+)$/i;

/** A code, a number or an address by which somebody is known. All that have "N/A" there would be taken for one. */
export const readIdentity = (text: string): string => (NOBODY.test(text) ? '' : text);

const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];

/** The three numbers of a date in the order in which they stand there, the month also as a word. */
function partsOf(text: string): { year: number; others: [number, number]; month?: number } | undefined {
  const month = MONTHS.findIndex((name) => new RegExp(`\\b${name}`, 'i').test(text)) + 1;
  const numbers = (text.replace(/\s+\d\d:\d\d.*$/, '').match(/\d+/g) ?? []).map(Number);
  const [first = 0, second = 0, third = 0] = numbers;
  const full = (year: number) => (year < 100 ? (year > 50 ? 1900 : 2000) + year : year);
  if (month && numbers.length === 2) return { year: full(second), others: [month, first], month };
  if (month || numbers.length !== 3) return undefined;
  return first > 31
    ? { year: first, others: [second, third], month: second }
    : { year: full(third), others: [first, second] };
}

function written(year: number, month: number, day: number): string | undefined {
  const date = new Date(Date.UTC(year, month - 1, day));
  const text = date.toISOString().slice(0, 10);
  return year > 1900 && year < 2200 && date.getUTCMonth() === month - 1 && date.getUTCDate() === day
    ? text
    : undefined;
}

/**
 * Reads the dates of one column: whether "12/03/2021" is in March or in December, the others of the column tell, and where they don't,
 * the month stands first. Undefined for what is no date.
 */
export function dateReader(column: readonly string[]): (text: string) => string | undefined {
  const hasDayFirst = column.some((text) => {
    const parts = partsOf(text);
    return parts && parts.month === undefined && parts.others[0] > 12;
  });
  return (text) => {
    const parts = partsOf(text);
    if (!parts) return undefined;
    const [first, second] = parts.others;
    return hasDayFirst && parts.month === undefined
      ? written(parts.year, second, first)
      : written(parts.year, first, second);
  };
}

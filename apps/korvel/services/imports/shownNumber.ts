import { roundMoney } from '@/platform/values/money';

// A spreadsheet keeps a date as the number of its day, and a price with all that came out of a sum. People mean what they see.

/** Parts that stand for a sign or a word, and are no part of the pattern. */
const DECORATION = /"[^"]*"|\\.|_.|\*.|\[(?!h|m|s)[^\]]*\]/gi;

/** The formats that each spreadsheet knows by a number alone. */
const BUILT_IN: Readonly<Record<number, string>> = {
  1: '0',
  2: '0.00',
  3: '#,##0',
  4: '#,##0.00',
  9: '0%',
  10: '0.00%',
  37: '#,##0',
  38: '#,##0',
  39: '#,##0.00',
  40: '#,##0.00',
  41: '#,##0',
  42: '#,##0',
  43: '#,##0.00',
  44: '#,##0.00',
  14: 'yyyy-mm-dd',
  15: 'yyyy-mm-dd',
  16: 'yyyy-mm-dd',
  17: 'yyyy-mm-dd',
  22: 'yyyy-mm-dd hh:mm',
  18: 'hh:mm',
  19: 'hh:mm',
  20: 'hh:mm',
  21: 'hh:mm',
  45: 'hh:mm',
  46: 'hh:mm',
  47: 'hh:mm',
};

export const builtInFormat = (id: number): string => BUILT_IN[id] ?? '';

const DAY_MS = 86_400_000;
/** Day 0 of a spreadsheet. */
const FIRST_DAY = Date.UTC(1899, 11, 30);
/** The last of the year 9999. */
const LAST_DAY = 2_958_465;

function shownTime(value: number, pattern: string): string {
  // The time is rounded to the second: it is a fraction that no number holds exactly.
  const moment = new Date(FIRST_DAY + Math.round((value * DAY_MS) / 1000) * 1000).toISOString();
  const [day = '', time = ''] = moment.split('T');
  const hasDay = /[yd]|mmm/i.test(pattern);
  const hasTime = /[hs]/i.test(pattern) && (!hasDay || value % 1 !== 0);
  return [hasDay && day, hasTime && time.slice(0, 5)].filter(Boolean).join(' ');
}

/** The sums of a spreadsheet end in 25.299999999999997. */
const plainNumber = (value: number) =>
  Number.isInteger(value) ? value.toFixed(0) : String(Number(value.toPrecision(12)));

/** A number as its cell shows it, without signs and commas: "2026-12-31", "08:00", "37.38", "09171234567". */
export function shownNumber(value: number, format: string): string {
  const pattern = (format.split(';')[0] ?? '').replace(DECORATION, '');
  // Of a fraction ("1 1/2") the number itself is kept.
  if (!/[0#ymdhs]/i.test(pattern) || /general|E\+|[#?]\//i.test(pattern)) return plainNumber(value);
  // A phone in a column of dates is none.
  if (/[ymdhs]/i.test(pattern))
    return Math.abs(value) <= LAST_DAY ? shownTime(value, pattern) : plainNumber(value);
  const isPercent = pattern.includes('%');
  const amount = isPercent ? value * 100 : value;
  const [whole = '', rest = ''] = pattern.split('.');
  const decimals = rest.replace(/[^0#?]/g, '').length;
  const shown = decimals === 2 ? roundMoney(amount) : Number(amount.toFixed(Math.min(decimals, 12)));
  // "00000000000" and "0000-000-0000" keep the zero at the start of a phone or a code.
  const digits = decimals > 0 ? 0 : whole.replace(/[^0]/g, '').length;
  return plainNumber(shown).padStart(digits, '0') + (isPercent ? '%' : '');
}

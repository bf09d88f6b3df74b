import type { Period } from '@/apps/korvel/offline/figures/figures';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';

export const PERIOD_OPTIONS = [
  { key: 'today', label: 'Today' },
  { key: '7d', label: '7 Days' },
  { key: '30d', label: '30 Days' },
  { key: 'month', label: 'Month' },
  { key: 'custom', label: 'Custom' },
] as const;

export type PeriodKey = (typeof PERIOD_OPTIONS)[number]['key'];

export interface PeriodChoice {
  key: PeriodKey;
  /** "YYYY-MM-DD", of a custom one. */
  from: string;
  until: string;
}

const DAY_MS = 24 * 60 * 60 * 1000;

const daysBefore = (day: string, count: number): string =>
  new Date(Date.parse(day) - count * DAY_MS).toISOString().slice(0, 10);

/**
 * Answers a period in business days, whatever clock the device lives by. Of a custom one, a missing end is
 * the other one.
 */
export function periodOfChoice(
  { key, from, until }: PeriodChoice,
  today: string = philippineBusinessDate(),
): Period {
  if (key === 'month') return { from: `${today.slice(0, 7)}-01`, until: today };
  if (key !== 'custom')
    return { from: daysBefore(today, { today: 0, '7d': 6, '30d': 29 }[key]), until: today };
  const ends = [from || until || today, until || from || today].sort();
  return { from: ends[0] ?? today, until: ends[1] ?? today };
}

/** "Sep 16 – Oct 15, 2026" */
export function periodText({ from, until }: Period): string {
  if (from === until) return dayText(from);
  const start = dayText(from);
  const isOneYear = from.slice(0, 4) === until.slice(0, 4);
  return `${isOneYear ? start.replace(/,? \d{4}$/, '') : start} – ${dayText(until)}`;
}

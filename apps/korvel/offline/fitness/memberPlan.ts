import { dayAfter } from '@/platform/values/businessDate';

export type EntitlementKind = 'membership' | 'class_pack' | 'trainer_session';

/** What a gym's service gives to the member who buys one of it. */
export interface MemberPlan {
  /** "none": it opens no door, like a locker or a registration. */
  kind: EntitlementKind | 'none';
  /** It lasts so many of a unit of time. Absent: until its uses are taken. */
  unit?: string;
  length?: number;
  /** Absent: as often as they like. */
  uses?: number;
  /**
   * The class or training that it is for, as people call it; empty: the whole gym. Whoever buys more for the same while it runs
   * has that afterwards. Absent: nobody has said it, and the name does.
   */
  goodFor?: string;
}

const DAYS: Readonly<Record<string, number>> = { day: 1, week: 7 };
const MONTHS: Readonly<Record<string, number>> = { month: 1, quarter: 3, year: 12 };

export const isPlanTime = (unit: string): boolean => unit in DAYS || unit in MONTHS;

/** The last day of so many units from a day on; with fewer than none, what is left of it once they were given back. */
export function lastDay(start: string, unit: string, count: number): string {
  const days = DAYS[unit];
  if (days) return dayAfter(start, Math.round(days * count) - 1);
  const [year = 0, month = 0, day = 0] = start.split('-').map(Number);
  const sold = (MONTHS[unit] ?? 1) * count;
  const months = month - 1 + Math.floor(sold);
  // Half a month is sold as well.
  const more = Math.round((sold - Math.floor(sold)) * 30);
  // Who begins on the 31st is in until the end of a shorter month.
  const monthEnd = new Date(Date.UTC(year, months + 1, 0)).getUTCDate();
  const until = new Date(Date.UTC(year, months, Math.min(day, monthEnd))).toISOString().slice(0, 10);
  return dayAfter(until, day > monthEnd ? more : more - 1);
}

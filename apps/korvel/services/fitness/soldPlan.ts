import type { EntitlementKind } from '@/apps/korvel/offline/fitness/entitlementRecords';
import type { SoldGoods } from '@/apps/korvel/offline/pos/records';
import { dayAfter } from '@/platform/values/businessDate';

const DAYS: Readonly<Record<string, number>> = { day: 1, week: 7 };
const MONTHS: Readonly<Record<string, number>> = { month: 1, quarter: 3, year: 12 };

/** Sold by time as well, and no way in. */
const IS_RENTED = /\b(rent|rental|locker|towel|parking|arkila|upa)\b/i;
const SESSIONS = /(\d+)\s*[-x]?\s*(?:sessions?|class(?:es)?|visits?|uses?|entr(?:y|ies))\b/i;
const IS_TRAINING = /\b(train(?:er|ing)?|coach(?:ing)?)\b/i;

export interface SoldPlan {
  kind: EntitlementKind;
  /** For how many of its unit each lasts, and how often each lets somebody in. */
  unit?: string;
  uses?: number;
}

/** What a line of a gym's sale lets its customer do from now on; undefined for a bottle of water, and for a single class. */
export function planOf({ name, unit = '', itemKind }: Pick<SoldGoods, 'name' | 'unit' | 'itemKind'>) {
  if (itemKind !== 'service' || IS_RENTED.test(name)) return undefined;
  const uses = Number(SESSIONS.exec(name)?.[1] ?? 0);
  if (uses > 1) {
    return { kind: IS_TRAINING.test(name) ? 'trainer_session' : 'class_pack', uses } satisfies SoldPlan;
  }
  return unit in DAYS || unit in MONTHS ? ({ kind: 'membership', unit } satisfies SoldPlan) : undefined;
}

/** The last day of so many units from a day on; with fewer than none, what is left of it once they were given back. */
export function lastDay(start: string, unit: string, count: number): string {
  const days = DAYS[unit];
  if (days) return dayAfter(start, days * count - 1);
  const [year = 0, month = 0, day = 0] = start.split('-').map(Number);
  const months = month - 1 + (MONTHS[unit] ?? 1) * count;
  // Who begins on the 31st is in until the end of a shorter month.
  const monthEnd = new Date(Date.UTC(year, months + 1, 0)).getUTCDate();
  const until = new Date(Date.UTC(year, months, Math.min(day, monthEnd))).toISOString().slice(0, 10);
  return day > monthEnd ? until : dayAfter(until, -1);
}

/** Whoever buys more than today's entrance has to be known at the door tomorrow. */
export const needsMember = (cart: ReadonlyArray<Pick<SoldGoods, 'name' | 'unit' | 'itemKind'>>): boolean =>
  cart.some((line) => {
    const plan = planOf(line);
    return plan !== undefined && plan.unit !== 'day';
  });

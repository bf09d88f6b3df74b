import { philippineBusinessDate, startOfBusinessDay } from '@/platform/values/businessDate';

/** The periods that the sales history offers, in the order of its menu. */
export const DATE_RANGE_PRESETS = [
  { key: 'today', label: 'Today', days: 1 },
  { key: '7d', label: '7 days', days: 7 },
  { key: '30d', label: '30 days', days: 30 },
  { key: 'custom', label: 'Custom range' },
  { key: 'all', label: 'All time' },
] as const;

export type DateRangePreset = (typeof DATE_RANGE_PRESETS)[number]['key'];

export interface PeriodChoice {
  preset: DateRangePreset;
  /** "YYYY-MM-DD" of a custom range, or empty. */
  from: string;
  to: string;
}

/** A period in milliseconds since 1970, both ends included; a side that is absent is open. */
export interface SalePeriod {
  from?: number;
  until?: number;
}

const startOf = (day: string, later = 0) => Date.parse(startOfBusinessDay(day, later));
const isDay = (text: string) => text === '' || !Number.isNaN(Date.parse(`${text}T00:00:00Z`));

/** Null for a custom range that cannot be: a date that is none, or an end before its start. */
export function periodOf(choice: PeriodChoice, today = philippineBusinessDate()): SalePeriod | null {
  const preset = DATE_RANGE_PRESETS.find(({ key }) => key === choice.preset);
  if (preset && 'days' in preset) {
    return { from: startOf(today, 1 - preset.days), until: startOf(today, 1) - 1 };
  }
  if (choice.preset === 'all') return {};
  const [from, to] = [choice.from.trim(), choice.to.trim()];
  if (!isDay(from) || !isDay(to)) return null;
  const period = {
    ...(from && { from: startOf(from) }),
    ...(to && { until: startOf(to, 1) - 1 }),
  };
  const { from: start = -Infinity, until = Infinity } = period;
  return start <= until ? period : null;
}

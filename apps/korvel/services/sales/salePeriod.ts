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

/** In milliseconds since 1970, both included; a side that is absent is open. */
export interface SalePeriod {
  from?: number;
  until?: number;
}

/** Midnight by the device's own clock, so many days from that date. */
function startOfDay(date: string | Date, days = 0): number {
  const day = typeof date === 'string' ? new Date(`${date}T00:00:00`) : new Date(date);
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days).getTime();
}

/** Null for a custom range that cannot be: a date that is none, or an end before its start. */
export function periodOf(choice: PeriodChoice, now = new Date()): SalePeriod | null {
  const preset = DATE_RANGE_PRESETS.find(({ key }) => key === choice.preset);
  if (preset && 'days' in preset) {
    return { from: startOfDay(now, 1 - preset.days), until: startOfDay(now, 1) - 1 };
  }
  if (choice.preset === 'all') return {};
  const [from, to] = [choice.from.trim(), choice.to.trim()];
  const period = {
    ...(from && { from: startOfDay(from) }),
    ...(to && { until: startOfDay(to, 1) - 1 }),
  };
  const { from: start = -Infinity, until = Infinity } = period;
  return start <= until ? period : null;
}

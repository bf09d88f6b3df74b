/*
 * Holds the menu of date ranges and turns it into "YYYY-MM-DD" pairs relative to today. Each
 * preset computes its range from a given day; listing filters the presets and formats the results,
 * and naming runs the same list backwards, from a range to its label. Nothing is cached, so the
 * name of a range can change from one day to the next.
 */
import { addDays, endOfMonth, startOfMonth, toDateOnly, today } from '@/ui/forms/calendarDates';

export interface DateRange {
  /** "YYYY-MM-DD" */
  from: string;
  to: string;
}

interface DatePreset {
  key: string;
  label: string;
  /** Only lists that ask for them have these. */
  among?: 'upcoming' | 'today';
  range: (today: Date) => readonly [from: Date, to: Date];
}

/**
 * The order matters beyond the menu: on a Sunday this_week and last_7 are the same seven days, and
 * the earlier entry gives the name. The remainder in this_week counts the days since Monday: 0 on
 * Monday, 2 on Wednesday, 6 on Sunday.
 */
const datePresets: readonly DatePreset[] = [
  { key: 'today', label: 'Today', among: 'today', range: (day) => [day, day] },
  { key: 'this_week', label: 'This week', range: (day) => [addDays(day, -((day.getDay() + 6) % 7)), day] },
  { key: 'last_7', label: 'Last 7 days', range: (day) => [addDays(day, -6), day] },
  { key: 'this_month', label: 'This month', range: (day) => [startOfMonth(day), endOfMonth(day)] },
  {
    key: 'previous_month',
    label: 'Previous month',
    range: (day) => [startOfMonth(day, -1), endOfMonth(day, -1)],
  },
  { key: 'last_30', label: 'Last 30 days', range: (day) => [addDays(day, -29), day] },
  {
    key: 'this_year',
    label: 'This year',
    // The offsets count months from the current one: in March, -2 leads to January and 9 to
    // December.
    range: (day) => [startOfMonth(day, -day.getMonth()), endOfMonth(day, 11 - day.getMonth())],
  },
  {
    key: 'next_month',
    label: 'Next month',
    among: 'upcoming',
    range: (day) => [startOfMonth(day, 1), endOfMonth(day, 1)],
  },
  {
    key: 'next_3_months',
    label: 'Next 3 months',
    among: 'upcoming',
    range: (day) => [day, endOfMonth(day, 3)],
  },
];

export interface DatePresetChoice extends DateRange {
  key: string;
  label: string;
}

/** Lists the presets as ranges from today on, in the order of the menu. */
export function listDatePresets(upcoming: boolean, withToday = false): DatePresetChoice[] {
  // The keys must match the values of among, which look up their switch here.
  const isOffered = { upcoming, today: withToday };
  // Read once, so that all ranges start from the same day.
  const day = today();
  return datePresets
    .filter(({ among }) => !among || isOffered[among])
    .map(({ key, label, range }) => {
      const [from, to] = range(day);
      return { key, label, from: toDateOnly(from), to: toDateOnly(to) };
    });
}

/** Names a range by the first preset that gives it. */
export function nameDateRange({ from, to }: DateRange, upcoming: boolean, withToday = false): string {
  const preset = listDatePresets(upcoming, withToday).find(
    (choice) => choice.from === from && choice.to === to,
  );
  return preset?.label ?? 'Custom range';
}

import { addDays, endOfMonth, startOfMonth, toDateOnly, today } from '@/ui/forms/calendarDates';

const monday = (day: Date, weeks = 0) => addDays(day, weeks * 7 - ((day.getDay() + 6) % 7));

/** The periods in the order in which they are offered. */
export const reportPeriods = [
  { key: 'today', label: 'Today', range: (day: Date) => [day, day] },
  { key: 'yesterday', label: 'Yesterday', range: (day: Date) => [addDays(day, -1), addDays(day, -1)] },
  { key: 'this_week', label: 'This week', range: (day: Date) => [monday(day), day] },
  {
    key: 'last_week',
    label: 'Last week',
    range: (day: Date) => [monday(day, -1), addDays(monday(day, -1), 6)],
  },
  { key: 'this_month', label: 'This month', range: (day: Date) => [startOfMonth(day), day] },
  {
    key: 'last_month',
    label: 'Last month',
    range: (day: Date) => [startOfMonth(day, -1), endOfMonth(day, -1)],
  },
] as const;

/** Today, for what is no period. */
export function presetRange(preset: string): { fromDate: string; toDate: string } {
  const day = today();
  const [from = day, to = day] = reportPeriods.find(({ key }) => key === preset)?.range(day) ?? [];
  return { fromDate: toDateOnly(from), toDate: toDateOnly(to) };
}

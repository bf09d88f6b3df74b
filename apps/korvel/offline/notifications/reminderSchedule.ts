import {
  businessDateIn,
  daysFrom,
  philippineBusinessDate,
  startOfBusinessDay,
} from '@/platform/values/businessDate';

/** The due dates of which somebody is reminded today. */
export const dueDatesToTell = (upcoming: readonly number[], overdue: readonly number[]): string[] => [
  ...new Set([...upcoming, ...overdue.filter((day) => day > 0).map((day) => -day)].map(businessDateIn)),
];

/** Below zero: so many days late. */
export const daysUntil = (dueDate: string): number => daysFrom(philippineBusinessDate(), dueDate);

/**
 * The time of a reminder is the day on which it is due, whenever what it reminds of was entered. What was entered later, on that
 * day, is news since then.
 */
export function dueToday(enteredAt = ''): string {
  const today = startOfBusinessDay(philippineBusinessDate());
  return enteredAt > today ? enteredAt : today;
}

import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import {
  businessDateIn,
  daysFrom,
  philippineBusinessDate,
  startOfBusinessDay,
} from '@/platform/values/businessDate';

/** On which days before and after a due date somebody is reminded, on this device. */
export interface ReminderPreferences {
  /** 0 is the due date itself. */
  utangUpcomingDays: readonly number[];
  utangOverdueDays: readonly number[];
  billUpcomingDays: readonly number[];
  billOverdueDays: readonly number[];
  /** How long Home shows each reminder. */
  rotateSeconds: number;
}

export const DEFAULT_REMINDER_PREFERENCES: ReminderPreferences = {
  utangUpcomingDays: [3, 1, 0],
  utangOverdueDays: [7, 30],
  billUpcomingDays: [7, 3, 1, 0],
  billOverdueDays: [3, 7, 30],
  rotateSeconds: 5,
};

function daysOf(value: unknown, otherwise: readonly number[]): readonly number[] {
  if (!Array.isArray(value)) return otherwise;
  const days = value.map(Number).filter((day) => Number.isInteger(day) && day >= 0 && day <= 365);
  return days.length > 0 ? [...new Set(days)].sort((a, b) => b - a) : otherwise;
}

export function normalizePreferences(value: unknown): ReminderPreferences {
  const given = (value ?? {}) as Partial<Record<keyof ReminderPreferences, unknown>>;
  const usual = DEFAULT_REMINDER_PREFERENCES;
  const seconds = Math.round(Number(given.rotateSeconds) || usual.rotateSeconds);
  return {
    utangUpcomingDays: daysOf(given.utangUpcomingDays, usual.utangUpcomingDays),
    utangOverdueDays: daysOf(given.utangOverdueDays, usual.utangOverdueDays),
    billUpcomingDays: daysOf(given.billUpcomingDays, usual.billUpcomingDays),
    billOverdueDays: daysOf(given.billOverdueDays, usual.billOverdueDays),
    rotateSeconds: Math.min(15, Math.max(3, seconds)),
  };
}

export const reminderSchedule = createJsonStore<ReminderPreferences>({
  key: 'korvel.reminder.preferences.v1',
  owner: 'till',
  defaults: () => DEFAULT_REMINDER_PREFERENCES,
  normalize: normalizePreferences,
});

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

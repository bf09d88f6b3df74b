import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

/** What somebody did to one notice. */
export interface NotificationItemState extends BranchScope {
  id: string;
  read: boolean;
  dismissed: boolean;
  updatedAt: string;
  /** How new the notice was: of one that comes again under its id, the mark says nothing. */
  itemCreatedAt?: string;
}

/** What somebody did to all notices of a branch. */
export interface NotificationScopeState extends BranchScope {
  readBefore?: string;
  dismissedBefore?: string;
  updatedAt: string;
}

export interface NotificationStateCache {
  states: readonly NotificationItemState[];
  scopeStates: readonly NotificationScopeState[];
}

const NONE: NotificationStateCache = { states: [], scopeStates: [] };
const listOf = <T>(value: readonly T[] | undefined): readonly T[] => (Array.isArray(value) ? value : []);

export const notificationMarks = createJsonStore<NotificationStateCache>({
  key: 'korvel.notifications.cache.v1',
  owner: 'till',
  defaults: () => NONE,
  normalize(stored) {
    const { states, scopeStates } = (stored ?? {}) as Partial<NotificationStateCache>;
    return { states: listOf(states), scopeStates: listOf(scopeStates) };
  },
});

/** Says on which days before and after a due date somebody is reminded, on this device. */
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

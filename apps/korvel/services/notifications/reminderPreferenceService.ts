import {
  DEFAULT_REMINDER_PREFERENCES,
  normalizePreferences,
  type ReminderPreferences,
  reminderSchedule,
} from '@/apps/korvel/offline/notifications/notificationStores';
import { remindersClosedOn } from './reminderStores';

/** When this device reminds people of bills and utang. */
export const reminderPreferenceService = {
  /** Answers what is known without waiting. */
  peek: (): ReminderPreferences => reminderSchedule.peek() ?? DEFAULT_REMINDER_PREFERENCES,
  get: (): Promise<ReminderPreferences> => reminderSchedule.load().catch(() => DEFAULT_REMINDER_PREFERENCES),
  save: (patch: Partial<ReminderPreferences>): Promise<ReminderPreferences> =>
    reminderSchedule.update((known) => normalizePreferences({ ...known, ...patch })),
  subscribe: reminderSchedule.subscribe,

  isDashboardDismissedToday: async (key: string, date: string): Promise<boolean> =>
    (await remindersClosedOn.load().catch(() => undefined))?.[key] === date,
  /** Answers without waiting; undefined before it was read. */
  peekDashboardDismissed(key: string, date: string): boolean | undefined {
    const known = remindersClosedOn.peek();
    return known && known[key] === date;
  },
  dismissDashboardForToday: async (key: string, date: string): Promise<void> => {
    await remindersClosedOn.update((known) => ({ ...known, [key]: date }));
  },
};

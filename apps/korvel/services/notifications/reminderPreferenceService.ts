import {
  DEFAULT_REMINDER_PREFERENCES,
  normalizePreferences,
  type ReminderPreferences,
  reminderSchedule,
} from '@/apps/korvel/offline/notifications/reminderSchedule';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** By "<business>:<branch>", the business day for which somebody has put the headline of Home aside. */
const closedOn = createJsonStore<Readonly<Record<string, string>>>({
  key: 'korvel.reminder.dashboard.dismissed.v1',
  defaults: () => ({}),
  normalize: (stored) =>
    stored !== null && typeof stored === 'object' && !Array.isArray(stored)
      ? (stored as Record<string, string>)
      : {},
  owner: 'till',
});

/** When this device reminds people of bills and utang. */
export const reminderPreferenceService = {
  /** What is known without waiting. */
  peek: (): ReminderPreferences => reminderSchedule.peek() ?? DEFAULT_REMINDER_PREFERENCES,
  get: (): Promise<ReminderPreferences> => reminderSchedule.load().catch(() => DEFAULT_REMINDER_PREFERENCES),
  save: (patch: Partial<ReminderPreferences>): Promise<ReminderPreferences> =>
    reminderSchedule.update((known) => normalizePreferences({ ...known, ...patch })),
  subscribe: reminderSchedule.subscribe,

  isDashboardDismissedToday: async (key: string, date: string): Promise<boolean> =>
    (await closedOn.load().catch(() => undefined))?.[key] === date,
  dismissDashboardForToday: async (key: string, date: string): Promise<void> => {
    await closedOn.update((known) => ({ ...known, [key]: date }));
  },
};

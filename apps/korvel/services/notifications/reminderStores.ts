import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** By "<business>:<branch>", the business day for which somebody has put the headline of Home aside. */
export const remindersClosedOn = createJsonStore<Readonly<Record<string, string>>>({
  key: 'korvel.reminder.dashboard.dismissed.v1',
  defaults: () => ({}),
  normalize: (stored) =>
    stored !== null && typeof stored === 'object' && !Array.isArray(stored)
      ? (stored as Record<string, string>)
      : {},
  owner: 'till',
});

import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** The business day for which somebody has put the headline of Home aside, by "<business>:<branch>". */
export const remindersClosedOn = createJsonStore<Readonly<Record<string, string>>>({
  key: 'korvel.reminder.dashboard.dismissed.v1',
  defaults: () => ({}),
  normalize: (stored) =>
    stored !== null && typeof stored === 'object' && !Array.isArray(stored)
      ? (stored as Record<string, string>)
      : {},
  owner: 'till',
});

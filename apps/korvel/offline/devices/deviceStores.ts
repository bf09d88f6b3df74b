import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** The counters that this device works as, by branch: an owner's device works in several. */
export const POS_UNIT_KEY = 'korvel.posUnitOfDevice.v1';

/**
 * Stands in place of a branch: a device on which another one's place was restored has that counter in all of
 * them.
 */
export const ANYWHERE = '';

export const posUnitOfDevice = createJsonStore<Readonly<Record<string, string>>>({
  key: POS_UNIT_KEY,
  defaults: () => ({}),
  normalize: (stored) => {
    if (typeof stored === 'string') return { [ANYWHERE]: stored };
    return typeof stored === 'object' && stored !== null ? (stored as Record<string, string>) : {};
  },
  owner: 'till',
});

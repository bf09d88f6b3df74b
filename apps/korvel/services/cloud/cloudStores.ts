import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** Which datasets this device pulls, as the cloud last decided. A missing flag means: not yet. */
export const rolloutFlags = createJsonStore<Record<string, boolean>>({
  key: 'korvel.business-module-sync-v2.flags.v2',
  defaults: () => ({}),
  normalize: (stored) =>
    typeof stored === 'object' && stored !== null ? (stored as Record<string, boolean>) : {},
});

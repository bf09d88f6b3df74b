import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** Whose phone this is, by the rider's id; empty until they have said so. */
export const riderOfDevice = createJsonStore<string>({
  key: 'korvel.riderOfDevice.v1',
  defaults: () => '',
  owner: 'installation',
});

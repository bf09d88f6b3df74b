import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { keyValueStore } from '@/platform/storage/keyValueStore';

// Shared by the maker's apps, hence the name of the keys.

export interface OfflineMutation {
  id: string;
  status: string;
  createdAt: string;
}

const DEVICE_ID_KEY = 'zandoro.deviceId';

const localId = (prefix: string) => `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`;

/** The id that restore audits name. Receipts and records carry the id of `deviceId.ts`. */
export const getKorvelDeviceId = (): Promise<string> =>
  keyValueStore.withLock(DEVICE_ID_KEY, async () => {
    const stored = await keyValueStore.getItem(DEVICE_ID_KEY);
    if (stored) return stored;
    const created = localId('device');
    await keyValueStore.setItem(DEVICE_ID_KEY, created);
    return created;
  });

const queue = createJsonStore<OfflineMutation[]>({
  key: 'zandoro.offlineQueue',
  owner: 'installation',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

/** Newest first. */
export const getOfflineQueue = (): Promise<OfflineMutation[]> => queue.load();

export async function queueOfflineMutation<M extends object>(mutation: M): Promise<M & OfflineMutation> {
  const entry = {
    ...mutation,
    id: localId('mutation'),
    status: 'pending',
    createdAt: new Date().toISOString(),
  };
  await queue.update((entries) => [entry, ...entries]);
  return entry;
}

export const markOfflineMutationStatus = (id: string, status: string): Promise<OfflineMutation[]> =>
  queue.update((entries) => entries.map((entry) => (entry.id === id ? { ...entry, status } : entry)));

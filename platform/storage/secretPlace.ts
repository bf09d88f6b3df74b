import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';

/** Where a device keeps its secrets: in no backup. Browsers have no place that only the app can read. */
export const secretPlace = async (): Promise<
  Pick<typeof secureStore, 'getItem' | 'setItem' | 'removeItem'>
> => ((await secureStore.isAvailable().catch(() => false)) ? secureStore : keyValueStore);

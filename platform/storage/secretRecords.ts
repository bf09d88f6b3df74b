import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secretPlace } from './secretPlace';

/** Secrets by name, such as one for each account. Tabs change them one after the other. */
export function createSecretRecords<T>(key: string) {
  async function read(): Promise<Record<string, T>> {
    const text = await (await secretPlace()).getItem(key);
    return text ? JSON.parse(text) : {};
  }
  return {
    read,
    change: (edit: (records: Record<string, T>) => Record<string, T>): Promise<Record<string, T>> =>
      keyValueStore.withLock(key, async () => {
        const records = edit(await read());
        const place = await secretPlace();
        if (Object.keys(records).length > 0) await place.setItem(key, JSON.stringify(records));
        else await place.removeItem(key);
        return records;
      }),
  };
}

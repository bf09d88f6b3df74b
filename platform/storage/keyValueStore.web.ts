import { isBrowserLockHeld, withBrowserLock } from '@/platform/web/browserLock';
import { openObjectStore } from '@/platform/web/indexedDb';
import { openBroadcastChannel } from './broadcast';
import type { KeyValueChanges, KeyValueStore } from './keyValueStore.types';

export type { KeyValueChanges, KeyValueStore } from './keyValueStore.types';

const { korvelValues } = globalThis as { korvelValues?: Promise<IDBDatabase | undefined> };
const values = openObjectStore('korvel-key-value', 'values', korvelValues);
const changes = openBroadcastChannel<readonly string[]>('korvel-key-value-changes');

function keysWithPrefix(prefix: string): IDBKeyRange | undefined {
  // Keys are compared by UTF-16 units, of which this one is the last.
  return prefix ? IDBKeyRange.bound(prefix, `${prefix}\uffff`) : undefined;
}

async function write({ set = [], remove = [] }: KeyValueChanges): Promise<void> {
  if (set.length === 0 && remove.length === 0) return;
  // "strict": on the disk before it counts as stored. Shops lose their power in the middle of a sale.
  await values.write((store) => {
    for (const key of remove) store.delete(key);
    for (const [key, value] of set) store.put(value, key);
  }, 'strict');
  changes?.post([...remove, ...set.map(([key]) => key)]);
}

async function getItem(key: string): Promise<string | null> {
  return (await values.read<string | undefined>((store) => store.get(key))) ?? null;
}

async function keys(prefix = ''): Promise<string[]> {
  return (await values.read((store) => store.getAllKeys(keysWithPrefix(prefix)))) as string[];
}

export const keyValueStore: KeyValueStore = {
  hasOtherWriters: true,
  getItem,
  setItem: (key, value) => write({ set: [[key, value]] }),
  removeItem: (key) => write({ remove: [key] }),
  async multiGet(wanted) {
    const found = await values.readMany<string | undefined>((store) => wanted.map((key) => store.get(key)));
    return wanted.map((key, index) => [key, found[index] ?? null]);
  },
  write,
  keys,
  async removeByPrefix(prefix) {
    if (prefix) await write({ remove: await keys(prefix) });
  },
  withLock: (name, work) => withBrowserLock(`korvel:${name}`, work),
  isLocked: (name) => isBrowserLockHeld(`korvel:${name}`),
  onForeignChange: (listener) => changes?.onMessage(listener) ?? (() => undefined),
};

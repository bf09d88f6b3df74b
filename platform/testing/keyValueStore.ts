import type { KeyValueChanges, KeyValueStore } from '@/platform/storage/keyValueStore.types';
import { createNamedQueues } from '@/platform/values/taskQueue';
import { onReset } from './reset';

export type { KeyValueChanges, KeyValueStore } from '@/platform/storage/keyValueStore.types';

let values = new Map<string, string>();
const listeners = new Set<(keys: readonly string[]) => void>();
let failure: { error: Error; times: number } | null = null;

onReset(() => {
  values = new Map();
  failure = null;
});

function failIfAsked() {
  if (!failure || failure.times <= 0) return;
  failure.times -= 1;
  throw failure.error;
}

function apply({ set = [], remove = [] }: KeyValueChanges) {
  for (const key of remove) values.delete(key);
  for (const [key, value] of set) values.set(key, value);
}

async function write(changes: KeyValueChanges): Promise<void> {
  failIfAsked();
  apply(changes);
}

async function keys(prefix = ''): Promise<string[]> {
  return [...values.keys()].filter((key) => key.startsWith(prefix)).sort();
}

export const keyValueStore: KeyValueStore = {
  hasOtherWriters: true,
  getItem: async (key) => values.get(key) ?? null,
  setItem: (key, value) => write({ set: [[key, value]] }),
  removeItem: (key) => write({ remove: [key] }),
  multiGet: async (wanted) => wanted.map((key) => [key, values.get(key) ?? null]),
  write,
  keys,
  async removeByPrefix(prefix) {
    if (prefix) await write({ remove: await keys(prefix) });
  },
  withLock: createNamedQueues(),
  isLocked: async () => false,
  onForeignChange(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

/** What a test does to the device's key-value store from outside the app. */
export const testKeyValueStore = {
  /** Writes as another tab of the same browser would. */
  writeFromAnotherTab(changes: KeyValueChanges): void {
    apply(changes);
    const touched = [...(changes.remove ?? []), ...(changes.set ?? []).map(([key]) => key)];
    for (const listener of [...listeners]) listener(touched);
  },
  /** The next writes fail with this error. */
  failWrites(error: Error, times = 1): void {
    failure = { error, times };
  },
  contents: (): Record<string, string> => Object.fromEntries(values),
};

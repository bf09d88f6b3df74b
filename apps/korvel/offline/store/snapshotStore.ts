import { createJsonStoreFamily } from './jsonStore';
import { registerStore } from './storeRegistry';

/** What a screen showed last, so that it can paint at once the next time. Losing it costs nothing but that moment. */
export interface SnapshotStore<T> {
  peek(...ids: string[]): T | null;
  /** Null where nothing usable is stored; never fails. */
  load(...ids: string[]): Promise<T | null>;
  /** Shown from now on in this run, without being stored. */
  prime(value: T, ...ids: string[]): T;
  save(value: T, ...ids: string[]): Promise<T>;
}

export function createSnapshotStore<T>(options: {
  prefix: string;
  keyOf: (...ids: string[]) => string;
  /** Null for a stored value that is of no use. */
  normalize: (stored: unknown, key: string) => T | null;
  rebuildable?: boolean;
}): SnapshotStore<T> {
  const { prefix, keyOf, normalize, rebuildable } = options;
  const primed = new Map<string, T>();
  const stored = createJsonStoreFamily<unknown>({
    prefix,
    keyOf,
    defaults: () => null,
    rebuildable,
    deviceOnly: true,
    withoutBranch: () => null,
  });

  const forget = () => primed.clear();
  registerStore({ name: `snapshot:${prefix}`, empty: async () => forget(), forget });

  const usable = (value: unknown, key: string): T | null =>
    value === null || value === undefined ? null : normalize(value, key);

  const store: SnapshotStore<T> = {
    peek: (...ids) => primed.get(keyOf(...ids)) ?? null,
    async load(...ids) {
      const known = store.peek(...ids);
      if (known !== null) return known;
      const value = await stored
        .of(...ids)
        .load()
        .catch(() => null);
      // What was shown meanwhile is newer than what was stored.
      const found = store.peek(...ids) ?? usable(value, keyOf(...ids));
      return found === null ? null : store.prime(found, ...ids);
    },
    prime(value, ...ids) {
      primed.set(keyOf(...ids), value);
      return value;
    },
    async save(value, ...ids) {
      store.prime(value, ...ids);
      await stored.of(...ids).save(value);
      return value;
    },
  };
  return store;
}

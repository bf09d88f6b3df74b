import { keyValueStore } from '@/platform/storage/keyValueStore';
import { forbidChanges } from './forbidChanges';
import { declareRebuildable, retryAfterStoragePressure } from './storagePressure';
import {
  addLiveValue,
  announceStoredValue,
  damagedCopy,
  declareValues,
  type LiveValue,
  replaceStoredValues,
  type ValueOwner,
} from './storedValues';
import type { BranchScope } from './storeRegistry';

/**
 * One JSON value of the key-value store. A value that was handed out is never changed in place: a change makes a new
 * one, and answering the same object says that nothing has changed.
 */
export interface JsonStore<T> {
  readonly key: string;
  /** The stored value, or the defaults where nothing readable is stored. Rejects when the device cannot read. */
  load(): Promise<T>;
  /** The value as it is stored now: another tab may have written since this one last heard of it. */
  latest(): Promise<T>;
  /** The value as this process knows it, at once; undefined before the first read. */
  peek(): T | undefined;
  /**
   * Changes are applied one at a time in call order, each to what the one before has stored. A change may run twice
   * when the stored value is replaced under it, and must not wait for another update of the same store.
   */
  update(change: (current: T) => T | Promise<T>): Promise<T>;
  /** Stores a value that owes nothing to the stored one; anything else goes through `update`. */
  save(value: T): Promise<T>;
  remove(): Promise<void>;
  /** Drops the memory copy, so that the next read finds what is stored by then. */
  forget(): void;
  /** Hears every new value, whoever stored it. */
  subscribe(listener: (value: T) => void): () => void;
}

export interface JsonStoreFamily<T> {
  of(...ids: string[]): JsonStore<T>;
  forgetAll(): void;
}

export interface ValueOptions<T> {
  defaults: () => T;
  /** Completes a stored value. One that it throws at counts as damaged. */
  normalize?: (stored: unknown) => T;
  /** The JSON text of a value, where a large one can be written faster than from scratch. */
  encode?: (value: T) => string;
  /** The value can be made again: it may be deleted when the device is full, and backups leave it out. */
  rebuildable?: boolean;
  /** Absent: the value is the business's. See `ValueOwner`. */
  owner?: ValueOwner;
  /** What to keep when a branch is reset. Absent: the value is left as it is. */
  withoutBranch?: (value: T, branch: BranchScope) => T;
}

interface Held<T> {
  value: T;
  /** The text as it is stored; kept only where others write too. */
  text?: string | null;
  /** Stored text that could not be understood, to be set aside before it is written over. */
  damaged?: string;
}

/** A read that fails in the background is tried again by whoever needs the value. */
const ignore = () => undefined;

function openStore<T>(key: string, options: ValueOptions<T>): JsonStore<T> {
  const { defaults, normalize = (stored) => stored as T } = options;
  const listeners = new Set<(value: T) => void>();
  let held: Held<T> | undefined;
  let reading: Promise<Held<T>> | undefined;
  /** When `writes` or `forgotten` has grown, a read that is under way is outdated. */
  let writes = 0;
  let forgotten = 0;
  /** Counts the reads after another tab has written: only the answer to the newest one counts. */
  let looks = 0;

  const hold = (value: T, text: string | null): Held<T> => ({
    value: forbidChanges(value),
    ...(keyValueStore.hasOtherWriters ? { text } : {}),
  });

  function decode(text: string | null): Held<T> {
    if (text === null) return hold(defaults(), text);
    try {
      const stored: unknown = JSON.parse(text);
      return hold(stored === null ? defaults() : normalize(stored), text);
    } catch {
      return { ...hold(defaults(), text), damaged: text };
    }
  }

  const read = async () => decode(await keyValueStore.getItem(key));

  async function readIntoMemory(): Promise<Held<T>> {
    for (;;) {
      const seen = writes + forgotten;
      const found = await read();
      if (held) return held;
      if (seen !== writes + forgotten) continue;
      held = found;
      return found;
    }
  }

  /** Loads that come while a read is under way share it. */
  function fetch(): Promise<Held<T>> {
    reading ??= readIntoMemory().finally(() => {
      reading = undefined;
    });
    return reading;
  }

  /** The value that a change starts from; only asked for while the key is locked. */
  async function current(): Promise<Held<T>> {
    const known = held ?? (await fetch());
    if (!keyValueStore.hasOtherWriters) return known;
    const text = await keyValueStore.getItem(key);
    if (text === known.text) return known;
    looks += 1;
    held = decode(text);
    return held;
  }

  function tell(value: T) {
    for (const listener of listeners) {
      try {
        listener(value);
      } catch (error) {
        console.error(`A listener to ${key} failed.`, error);
      }
    }
  }

  async function write(value: T, before: Held<T>) {
    const text = options.encode?.(value) ?? JSON.stringify(value) ?? 'null';
    const aside = before.damaged && !options.rebuildable ? [await damagedCopy(key, before.damaged)] : [];
    await retryAfterStoragePressure(() => keyValueStore.write({ set: [[key, text], ...aside] }));
    writes += 1;
    held = hold(value, text);
    announceStoredValue(key, live);
    tell(value);
  }

  const change = (next: (current: T) => T | Promise<T>, writeAlways = false): Promise<T> =>
    keyValueStore.withLock(key, async () => {
      for (;;) {
        const seen = forgotten;
        const before = await current();
        const value = await next(before.value);
        // The stored value was replaced while the change was worked out: it has to start from the new one.
        if (seen !== forgotten) continue;
        if (writeAlways || value !== before.value) await write(value, before);
        return value;
      }
    });

  function forget() {
    forgotten += 1;
    held = undefined;
  }

  /** Called when another tab has written. Screens show the old value until the new one is read. */
  async function readAgain() {
    const seen = writes + forgotten;
    looks += 1;
    const look = looks;
    const found = await read();
    if (look !== looks || seen !== writes + forgotten || found.text === held?.text) return;
    held = found;
    tell(found.value);
  }

  const live: LiveValue = {
    forget,
    replaced() {
      forget();
      if (listeners.size > 0) fetch().then(({ value }) => tell(value), ignore);
    },
    changedElsewhere() {
      if (held || reading || listeners.size > 0) readAgain().catch(ignore);
    },
  };
  addLiveValue(key, live);

  return {
    key,
    load: async () => (held ?? (await fetch())).value,
    latest: () => change((value) => value),
    peek: () => held?.value,
    update: (next) => change(next),
    save: (value) => change(() => value, true),
    remove: () => replaceStoredValues([[key, null]]),
    forget,
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

function declare<T>(
  options: ValueOptions<T>,
  owns: (key: string) => boolean,
  open: (key: string) => JsonStore<T>,
) {
  const { withoutBranch } = options;
  if (options.rebuildable) declareRebuildable(owns);
  declareValues({
    owns,
    owner: options.rebuildable ? 'installation' : (options.owner ?? 'business'),
    ...(withoutBranch && {
      emptyBranch: (key, branch) => open(key).update((value) => withoutBranch(value, branch)),
    }),
  });
}

export function createJsonStore<T>(options: ValueOptions<T> & { key: string }): JsonStore<T> {
  const store = openStore(options.key, options);
  declare(
    options,
    (key) => key === options.key,
    () => store,
  );
  return store;
}

/** Stores of one kind, told apart by ids: one for each business, say, or for each branch and day. */
export function createJsonStoreFamily<T>(
  options: ValueOptions<T> & { prefix: string; keyOf: (...ids: string[]) => string },
): JsonStoreFamily<T> {
  const members = new Map<string, JsonStore<T>>();

  function open(key: string): JsonStore<T> {
    const store = members.get(key) ?? openStore(key, options);
    members.set(key, store);
    return store;
  }

  declare(options, (key) => key.startsWith(options.prefix), open);
  return {
    of: (...ids) => open(options.keyOf(...ids)),
    forgetAll() {
      for (const store of members.values()) store.forget();
    },
  };
}

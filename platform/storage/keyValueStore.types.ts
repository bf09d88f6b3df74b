export interface KeyValueChanges {
  set?: ReadonlyArray<readonly [key: string, value: string]>;
  remove?: readonly string[];
}

export interface KeyValueStore {
  /** True in a browser, whose tabs all write the same store: what this one remembers of a key may be outdated. */
  readonly hasOtherWriters: boolean;
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  /** A pair for every key, in the order of the keys. */
  multiGet(keys: readonly string[]): Promise<Array<[key: string, value: string | null]>>;
  /** All of the changes or none of them. A key that is both removed and set ends up set. */
  write(changes: KeyValueChanges): Promise<void>;
  keys(prefix?: string): Promise<string[]>;
  /** An empty prefix removes nothing: no slip of a caller may empty the store. */
  removeByPrefix(prefix: string): Promise<void>;
  /**
   * Runs the work while nobody else holds the name: no other tab of this browser, no other call of this one.
   * Work that asks for the name that it already holds would wait for itself.
   */
  withLock<T>(name: string, work: () => Promise<T>): Promise<T>;
  /** Whether a tab of this browser holds the name now. An app has no tabs. */
  isLocked(name: string): Promise<boolean>;
  /** Tells the keys that ANOTHER tab wrote or removed, never this one's own. */
  onForeignChange(listener: (keys: readonly string[]) => void): () => void;
}

import type { SqlExecutor } from '@/platform/storage/sqlite';
import { inSlices, placeholders, storeDatabase } from './storeDatabase';
import { registerStore, type StoredRow } from './storeRegistry';

export interface RowStore {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  /** A pair for every key, in the order of the keys. */
  multiGet(keys: readonly string[]): Promise<Array<[key: string, value: string | null]>>;
  /** Each call stores all of its pairs or none. */
  multiSet(pairs: readonly StoredRow[]): Promise<void>;
  multiRemove(keys: readonly string[]): Promise<void>;
  /** Capital and small letters count as the same. Empty prefixes are passed over. */
  removeByPrefixes(prefixes: readonly string[]): Promise<void>;
  listByPrefix(
    prefix: string,
    options?: { limit?: number; offset?: number; reverse?: boolean },
  ): Promise<Array<{ key: string; value: string }>>;
}

const KEYS_OF_A_STATEMENT = 400;
const ROWS_OF_A_STATEMENT = 250;
const ROWS_OF_A_COPY = 1000;

const startingWith = (prefix: string) => `${prefix.replace(/[\\%_]/g, '\\$&')}%`;

/** Texts by key in an SQLite table, for caches that keep a row for each record. */
export function createRowStore(options: {
  fileName: string;
  table: string;
  indexes?: readonly string[];
  writeAheadLog?: boolean;
  /** Rows of this device alone, which no backup takes along. */
  deviceOnlyPrefix?: string;
}): RowStore {
  const { fileName, table, deviceOnlyPrefix } = options;
  async function prepare(database: SqlExecutor) {
    await database.run(`CREATE TABLE IF NOT EXISTS ${table}
      (key TEXT PRIMARY KEY NOT NULL, value TEXT NOT NULL, updated_at INTEGER NOT NULL)`);
    for (const index of options.indexes ?? []) await database.run(`CREATE INDEX IF NOT EXISTS ${index}`);
  }
  const file = storeDatabase({ fileName, prepare, writeAheadLog: options.writeAheadLog });

  const store: RowStore = {
    async getItem(key) {
      const row = await (await file.open()).first<{ value: string }>(
        `SELECT value FROM ${table} WHERE key = ? LIMIT 1`,
        [key],
      );
      return row?.value ?? null;
    },

    setItem: (key, value) => store.multiSet([[key, value]]),

    async multiGet(keys) {
      if (keys.length === 0) return [];
      const database = await file.open();
      const found = new Map<string, string>();
      for (const slice of inSlices(keys, KEYS_OF_A_STATEMENT)) {
        const rows = await database.all<{ key: string; value: string }>(
          `SELECT key, value FROM ${table} WHERE key IN (${placeholders(slice.length)})`,
          slice,
        );
        for (const { key, value } of rows) found.set(key, value);
      }
      return keys.map((key) => [key, found.get(key) ?? null]);
    },

    async multiSet(pairs) {
      if (pairs.length === 0) return;
      await (await file.open()).transaction(async (tx) => {
        const now = Date.now();
        for (const slice of inSlices(pairs, ROWS_OF_A_STATEMENT)) {
          await tx.run(
            `INSERT INTO ${table} (key, value, updated_at) VALUES ${slice.map(() => '(?, ?, ?)').join(', ')}
             ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
            slice.flatMap(([key, value]) => [key, value, now]),
          );
        }
      });
    },

    async multiRemove(keys) {
      if (keys.length === 0) return;
      await (await file.open()).transaction(async (tx) => {
        for (const slice of inSlices(keys, KEYS_OF_A_STATEMENT)) {
          await tx.run(`DELETE FROM ${table} WHERE key IN (${placeholders(slice.length)})`, slice);
        }
      });
    },

    async removeByPrefixes(prefixes) {
      const given = prefixes.filter(Boolean);
      if (given.length === 0) return;
      await (await file.open()).transaction(async (tx) => {
        for (const prefix of given) {
          await tx.run(`DELETE FROM ${table} WHERE key LIKE ? ESCAPE '\\'`, [startingWith(prefix)]);
        }
      });
    },

    async listByPrefix(prefix, { limit = 100, offset = 0, reverse = false } = {}) {
      return (await file.open()).all<{ key: string; value: string }>(
        `SELECT key, value FROM ${table} WHERE key LIKE ? ESCAPE '\\'
         ORDER BY key ${reverse ? 'DESC' : 'ASC'} LIMIT ? OFFSET ?`,
        [startingWith(prefix), Math.max(1, Math.min(2000, limit)), Math.max(0, offset)],
      );
    },
  };

  const isBackedUp = (key: string) => !deviceOnlyPrefix || !key.startsWith(deviceOnlyPrefix);

  registerStore({
    name: table,
    async copyOut(after = '') {
      const found = await (await file.open()).all<{ key: string; value: string }>(
        `SELECT key, value FROM ${table} WHERE key > ? ORDER BY key LIMIT ?`,
        [after, ROWS_OF_A_COPY],
      );
      return {
        rows: found.filter(({ key }) => isBackedUp(key)).map(({ key, value }) => [key, value]),
        next: found.length === ROWS_OF_A_COPY ? (found.at(-1)?.key ?? null) : null,
      };
    },
    putBack: (rows) => store.multiSet(rows.filter(([key]) => isBackedUp(key))),
    async empty(branch) {
      // Only the owners of the rows can tell whose they are: each of them clears its own when a branch is reset.
      if (!branch) await (await file.open()).run(`DELETE FROM ${table}`);
    },
    forget: file.forget,
  });

  return store;
}

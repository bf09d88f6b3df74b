/*
 * Keeps text values by key in a single table, which is created when the file is first needed.
 * Every operation gets the database through one shared promise, so the opening and the table come
 * before any other statement. Single changes are one statement each, while a group of changes goes
 * through a transaction.
 */
import { createNamedQueues } from '@/platform/values/taskQueue';
import type { KeyValueChanges, KeyValueStore } from './keyValueStore.types';
import type { SqlDatabase, SqlExecutor } from './sqlite.types';

const set =
  'INSERT INTO entries (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value';
const remove = 'DELETE FROM entries WHERE key = ?';
// Compared by characters: LIKE would take "_" for any character and "a" for "A".
const startsWith = 'substr(key, 1, length(?1)) = ?1';

/**
 * Each key takes a placeholder, and SQLite limits how many a statement may have. 900 keys are read
 * as 400, 400 and 100.
 */
const keysAtOnce = 400;

/**
 * Removals come first, so a key in both lists ends up with its new value.
 */
async function apply(tx: SqlExecutor, changes: KeyValueChanges) {
  for (const key of changes.remove ?? []) await tx.run(remove, [key]);
  for (const [key, value] of changes.set ?? []) await tx.run(set, [key, value]);
}

/** A key-value store in one SQLite file: rows of any size, several of them as one. */
export function createSqlKeyValueStore(open: () => Promise<SqlDatabase>): KeyValueStore {
  let opening: Promise<SqlDatabase> | undefined;

  async function prepare(): Promise<SqlDatabase> {
    const database = await open();
    await database.run(
      'CREATE TABLE IF NOT EXISTS entries (key TEXT PRIMARY KEY NOT NULL, value TEXT NOT NULL)',
    );
    return database;
  }

  function file(): Promise<SqlDatabase> {
    // Callers that arrive during the opening wait for the same promise. A failure clears it, so
    // the next call tries again instead of getting the old error for good.
    opening ??= prepare().catch((error: unknown) => {
      opening = undefined;
      throw error;
    });
    return opening;
  }

  async function multiGet(keys: readonly string[]): Promise<Array<[string, string | null]>> {
    const found = new Map<string, string>();
    for (let start = 0; start < keys.length; start += keysAtOnce) {
      const some = keys.slice(start, start + keysAtOnce);
      const rows = await (await file()).all<{ key: string; value: string }>(
        `SELECT key, value FROM entries WHERE key IN (${some.map(() => '?').join()})`,
        some,
      );
      for (const { key, value } of rows) found.set(key, value);
    }
    // Rows come back in no promised order, so the answer is built from the keys asked for: same
    // order, repeated keys included, null where there is no row.
    return keys.map((key) => [key, found.get(key) ?? null]);
  }

  return {
    hasOtherWriters: false,
    getItem: async (key) => (await multiGet([key]))[0]?.[1] ?? null,
    async setItem(key, value) {
      await (await file()).run(set, [key, value]);
    },
    async removeItem(key) {
      await (await file()).run(remove, [key]);
    },
    multiGet,
    async write(changes) {
      // With nothing to change, neither the file nor a transaction is opened.
      if (!changes.set?.length && !changes.remove?.length) return;
      await (await file()).transaction((tx) => apply(tx, changes));
    },
    async keys(prefix = '') {
      const rows = await (await file()).all<{ key: string }>(
        `SELECT key FROM entries WHERE ${startsWith} ORDER BY key`,
        [prefix],
      );
      return rows.map(({ key }) => key);
    },
    async removeByPrefix(prefix) {
      // An empty prefix would match every row and clear the whole table, so it removes nothing.
      if (prefix) await (await file()).run(`DELETE FROM entries WHERE ${startsWith}`, [prefix]);
    },
    withLock: createNamedQueues(),
    isLocked: async () => false,
    // One app, one writer: nobody else is there to change a key.
    onForeignChange: () => () => undefined,
  };
}

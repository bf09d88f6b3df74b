import type { KeyValueChanges, KeyValueStore } from './keyValueStore.types';
import type { SqlDatabase, SqlExecutor } from './sqlite.types';
import { createNamedQueues } from './taskQueue';

const set =
  'INSERT INTO entries (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value';
const remove = 'DELETE FROM entries WHERE key = ?';
// Compared by characters: LIKE would take "_" for any character and "a" for "A".
const startsWith = 'substr(key, 1, length(?1)) = ?1';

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
    opening ??= prepare().catch((error: unknown) => {
      opening = undefined;
      throw error;
    });
    return opening;
  }

  async function getItem(key: string): Promise<string | null> {
    const row = await (await file()).first<{ value: string }>('SELECT value FROM entries WHERE key = ?', [
      key,
    ]);
    return row?.value ?? null;
  }

  return {
    hasOtherWriters: false,
    getItem,
    async setItem(key, value) {
      await (await file()).run(set, [key, value]);
    },
    async removeItem(key) {
      await (await file()).run(remove, [key]);
    },
    multiGet: (keys) =>
      Promise.all(keys.map(async (key): Promise<[string, string | null]> => [key, await getItem(key)])),
    async write(changes) {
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
      if (prefix) await (await file()).run(`DELETE FROM entries WHERE ${startsWith}`, [prefix]);
    },
    withLock: createNamedQueues(),
    // One app, one writer: nobody else is there to change a key.
    onForeignChange: () => () => undefined,
  };
}

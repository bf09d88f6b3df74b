import { deleteDatabaseAsync, openDatabaseAsync } from 'expo-sqlite';
import { createDatabaseOpener, type SqlConnection } from './sqlDatabase';

export type { SqlDatabase, SqlExecutor, SqlValue } from './sqlite.types';

async function connect(fileName: string): Promise<SqlConnection> {
  const database = await openDatabaseAsync(fileName);
  return {
    async run(sql, params) {
      const { changes } = await database.runAsync(sql, [...params]);
      return { changes };
    },
    all: (sql, params) => database.getAllAsync(sql, [...params]),
    script: (sql) => database.execAsync(sql),
    async runMany(sql, rows) {
      await database.execAsync('BEGIN IMMEDIATE');
      try {
        const statement = await database.prepareAsync(sql);
        try {
          for (const row of rows) await statement.executeAsync([...row]);
        } finally {
          await statement.finalizeAsync();
        }
        await database.execAsync('COMMIT');
      } catch (error) {
        // An engine that is out of room has rolled back by itself; the first error is the one to tell.
        await database.execAsync('ROLLBACK').catch(() => undefined);
        throw error;
      }
    },
    close: () => database.closeAsync(),
  };
}

export const isFileOpenEarly = (): boolean => false;

export const openDatabase = createDatabaseOpener(connect);

/** False for one that somebody still uses; one that isn't there counts as deleted. */
export const deleteDatabase = (fileName: string): Promise<boolean> =>
  deleteDatabaseAsync(fileName).then(
    () => true,
    (error: unknown) => /not found/i.test(String(error)),
  );

import { openDatabaseAsync } from 'expo-sqlite';
import { createDatabaseOpener, type SqlConnection } from './sqlDatabase';
import type { SqlValue } from './sqlite.types';

export type { SqlDatabase, SqlExecutor, SqlValue } from './sqlite.types';

async function connect(fileName: string): Promise<SqlConnection> {
  const database = await openDatabaseAsync(fileName);
  return {
    run: (sql, params) => database.runAsync(sql, [...params]),
    all: (sql, params) => database.getAllAsync(sql, [...params]),
    async runMany(sql: string, rows: ReadonlyArray<readonly SqlValue[]>) {
      await database.withTransactionAsync(async () => {
        const statement = await database.prepareAsync(sql);
        try {
          for (const row of rows) await statement.executeAsync([...row]);
        } finally {
          await statement.finalizeAsync();
        }
      });
    },
    close: () => database.closeAsync(),
  };
}

export const openDatabase = createDatabaseOpener(connect);

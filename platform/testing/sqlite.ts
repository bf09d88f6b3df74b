import { Database, type SQLiteValue } from 'node-sqlite3-wasm';
import { createDatabaseOpener, type SqlConnection } from '@/platform/sqlDatabase';
import type { SqlDatabase } from '@/platform/sqlite.types';
import { onReset } from './reset';

export type { SqlDatabase, SqlExecutor, SqlValue } from '@/platform/sqlite.types';

// The files live in memory until the next reset, however often they are closed and opened.
let files = new Map<string, Database>();

/** Whole numbers beyond 32 bits come as bigint; the app counts in numbers. */
function plain(row: Record<string, SQLiteValue>): Record<string, SQLiteValue> {
  return Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, typeof value === 'bigint' ? Number(value) : value]),
  );
}

export function connectionTo(database: Database): SqlConnection {
  return {
    run: async (sql, params) => ({ changes: database.run(sql, [...params]).changes }),
    all: async (sql, params) => (database.all(sql, [...params]) as Record<string, SQLiteValue>[]).map(plain),
    async runMany(sql, rows) {
      database.run('BEGIN IMMEDIATE');
      try {
        const statement = database.prepare(sql);
        try {
          for (const row of rows) statement.run([...row]);
        } finally {
          statement.finalize();
        }
        database.run('COMMIT');
      } catch (error) {
        if (database.inTransaction) database.run('ROLLBACK');
        throw error;
      }
    },
    close: async () => undefined,
  };
}

async function connect(fileName: string): Promise<SqlConnection> {
  const database = files.get(fileName) ?? new Database();
  files.set(fileName, database);
  return connectionTo(database);
}

let open = createDatabaseOpener(connect);

onReset(() => {
  for (const database of files.values()) database.close();
  files = new Map();
  open = createDatabaseOpener(connect);
});

export const openDatabase = (fileName: string): Promise<SqlDatabase> => open(fileName);

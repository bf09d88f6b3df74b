import { Database, type SQLiteValue } from 'node-sqlite3-wasm';
import { createDatabaseOpener, type SqlConnection } from '@/platform/storage/sqlDatabase';
import type { SqlValue } from '@/platform/storage/sqlite.types';
import { onReset } from './reset';

export type { SqlDatabase, SqlExecutor, SqlValue } from '@/platform/storage/sqlite.types';

const plain = (value: SQLiteValue | undefined): SqlValue =>
  typeof value === 'bigint' ? Number(value) : (value ?? null);

/** Whole numbers stay whole in the file, also beyond 32 bits. */
const toBinding = (value: SqlValue | undefined) =>
  typeof value === 'number' && Number.isSafeInteger(value) ? BigInt(value) : (value ?? null);

export function connectionTo(database: Database): SqlConnection {
  const all = async (sql: string, params: readonly SqlValue[]) =>
    (database.all(sql, params.map(toBinding)) as Array<Record<string, SQLiteValue>>).map((row) =>
      Object.fromEntries(Object.entries(row).map(([name, value]) => [name, plain(value)])),
    );
  return {
    all,
    run: async (sql, params) => ({ changes: database.run(sql, params.map(toBinding)).changes }),
    script: async (sql) => database.exec(sql),
    async runMany(sql, rows) {
      database.run('BEGIN IMMEDIATE');
      try {
        const statement = database.prepare(sql);
        try {
          for (const row of rows) statement.run(row.map(toBinding));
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

/** The files live in memory, however often they are closed and opened. */
const files = new Map<string, Database>();

const tablesOf = (database: Database) =>
  database
    .all(
      // What a search index is made of belongs to the index.
      `SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'
         AND name NOT IN (SELECT name FROM pragma_table_list WHERE type = 'shadow')`,
    )
    .map(({ name }) => String(name));

// Stores open their file once and keep it: a reset takes the rows and leaves the tables.
function empty(database: Database) {
  if (database.inTransaction) database.run('ROLLBACK');
  for (const name of tablesOf(database)) database.run(`DELETE FROM "${name}"`);
}

onReset(() => {
  for (const database of files.values()) empty(database);
});

export const testSqlite = {
  /** Every row of every file. */
  contents: (): unknown[] =>
    [...files.values()].flatMap((database) =>
      tablesOf(database).flatMap((name) => database.all(`SELECT * FROM "${name}"`)),
    ),
};

export const openDatabase = createDatabaseOpener(async (fileName) => {
  const database = files.get(fileName) ?? new Database();
  files.set(fileName, database);
  return connectionTo(database);
});

/** Whoever has it open keeps it: the next test may open it again. */
export const deleteDatabase = async (fileName: string): Promise<boolean> => {
  const database = files.get(fileName);
  if (database) empty(database);
  return true;
};

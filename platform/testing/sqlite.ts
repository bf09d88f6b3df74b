import { Database, type SQLiteValue, type Statement } from 'node-sqlite3-wasm';
import { createDatabaseOpener, type SqlConnection } from '@/platform/storage/sqlDatabase';
import type { SqlValue } from '@/platform/storage/sqlite.types';
import { onReset } from './reset';

export type { SqlDatabase, SqlExecutor, SqlValue } from '@/platform/storage/sqlite.types';

const plain = (value: SQLiteValue | undefined): SqlValue =>
  typeof value === 'bigint' ? Number(value) : (value ?? null);

/** Whole numbers stay whole in the file, also beyond 32 bits. */
const toBinding = (value: SqlValue | undefined) =>
  typeof value === 'number' && Number.isSafeInteger(value) ? BigInt(value) : (value ?? null);

const MOST_KEPT = 300;

/** Reading a statement takes longer than most of its answers: each is read once, until something changes the tables. */
class Statements {
  private readonly kept = new Map<string, Statement>();
  constructor(private readonly database: Database) {}

  /** Does some work with a statement, which stays afterwards only if it has come to its end. */
  use<T>(sql: string, staysIf: RegExp, work: (statement: Statement) => T): T {
    const statement = this.kept.get(sql) ?? this.database.prepare(sql);
    this.kept.delete(sql);
    let stays = false;
    try {
      const result = work(statement);
      stays = staysIf.test(sql);
      return result;
    } finally {
      if (stays) this.keep(sql, statement);
      else statement.finalize();
      if (!stays && !isHarmless.test(sql)) this.forget();
    }
  }

  private keep(sql: string, statement: Statement) {
    this.kept.set(sql, statement);
    const [oldest] = this.kept;
    if (!oldest || this.kept.size <= MOST_KEPT) return;
    this.kept.delete(oldest[0]);
    oldest[1].finalize();
  }

  forget() {
    for (const statement of this.kept.values()) statement.finalize();
    this.kept.clear();
  }
}

const isHarmless = /^\s*(select|with|insert|update|delete|begin|commit)\b/i;
/** A statement that returns rows is not kept after `run`, which would leave its rows unread in it. */
const returnsNothing = /^\s*(insert|update|delete|begin|commit)\b(?!.*\breturning\b)/is;

const nothing = new Int32Array(new SharedArrayBuffer(4));
/** A phone takes longer than a millisecond to write: what is done afterwards has a later time. */
const letTimePass = () => Atomics.wait(nothing, 0, 0, 1);

export function connectionTo(database: Database): SqlConnection {
  const statements = new Statements(database);
  const all = async (sql: string, params: readonly SqlValue[]) =>
    statements
      .use(
        sql,
        isHarmless,
        (statement) => statement.all(params.map(toBinding)) as Array<Record<string, SQLiteValue>>,
      )
      .map((row) => Object.fromEntries(Object.entries(row).map(([name, value]) => [name, plain(value)])));
  return {
    all,
    async run(sql, params) {
      const { changes } = statements.use(sql, returnsNothing, (statement) =>
        statement.run(params.map(toBinding)),
      );
      if (sql === 'COMMIT') letTimePass();
      return { changes };
    },
    async script(sql) {
      statements.forget();
      database.exec(sql);
    },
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
      // The inner tables of a search index are emptied with the index.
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

/** Empties the file and keeps it open: the next test may use it again. */
export const deleteDatabase = async (fileName: string): Promise<boolean> => {
  const database = files.get(fileName);
  if (database) empty(database);
  return true;
};

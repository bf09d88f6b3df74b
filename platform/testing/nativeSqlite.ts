import { rmSync } from 'node:fs';
import { Database, type SQLiteValue, type Statement } from 'node-sqlite3-wasm';

// The native half of expo-sqlite on files of this machine: what the phone's own stores then do is what they do on a phone.

type Bound = Record<string, SQLiteValue | undefined>;
type Row = Record<string, SQLiteValue>;

/** How the phone's module reports a failure of the engine. */
function rejected(call: string, error: unknown): Error {
  const reason = error instanceof Error ? error.message : String(error);
  return new Error(`Call to function '${call}' has been rejected.\n→ Caused by: Error code : ${reason}`);
}

const toBinding = (value: SQLiteValue | undefined) => {
  if (value === undefined || typeof value === 'symbol') throw new Error('Cannot convert to a native value');
  return typeof value === 'number' && Number.isSafeInteger(value) ? BigInt(value) : value;
};

const valuesOf = (row: Row) =>
  Object.values(row).map((value) => (typeof value === 'bigint' ? Number(value) : value));

export function createNativeSqlite(folder: string, room?: number) {
  const open = new Set<Database>();

  class NativeDatabase {
    readonly engine: Database;

    constructor(path: string) {
      // A process that was ended has left its lock.
      rmSync(`${path}.lock`, { recursive: true, force: true });
      this.engine = new Database(path);
      open.add(this.engine);
      // This engine shares no memory with others, which a write-ahead log would ask for.
      this.engine.run('PRAGMA locking_mode = EXCLUSIVE');
      if (room) this.engine.run(`PRAGMA max_page_count = ${Math.floor(room / 4096)}`);
    }

    async initAsync() {}

    async execAsync(sql: string) {
      try {
        this.engine.exec(sql);
      } catch (error) {
        throw rejected('NativeDatabase.execAsync', error);
      }
    }

    async prepareAsync(statement: NativeStatement, sql: string) {
      statement.prepared = this.engine.prepare(sql);
    }

    async closeAsync() {
      open.delete(this.engine);
      this.engine.close();
    }
  }

  class NativeStatement {
    prepared: Statement | undefined;
    private rows: Iterator<Row> | undefined;
    private names: string[] = [];

    async runAsync({ engine }: NativeDatabase, primitives: Bound, blobs: Bound) {
      try {
        const values = Object.entries({ ...primitives, ...blobs }).sort(([a], [b]) => Number(a) - Number(b));
        this.rows = this.prepared?.iterate(values.map(([, value]) => toBinding(value))) as Iterator<Row>;
        const first = this.rows.next();
        this.names = first.done ? [] : Object.keys(first.value);
        const { changes, id } = engine.get('SELECT changes() AS changes, last_insert_rowid() AS id') as Row;
        return {
          changes: Number(changes),
          lastInsertRowId: Number(id),
          firstRowValues: first.done ? [] : valuesOf(first.value),
        };
      } catch (error) {
        throw rejected('NativeStatement.runAsync', error);
      }
    }

    async getAllAsync() {
      const rows: SQLiteValue[][] = [];
      for (let row = this.rows?.next(); row && !row.done; row = this.rows?.next())
        rows.push(valuesOf(row.value));
      return rows;
    }

    async getColumnNamesAsync() {
      return this.names;
    }

    async finalizeAsync() {
      this.prepared?.finalize();
    }
  }

  return {
    defaultDatabaseDirectory: folder,
    ensureDatabasePathExistsAsync: async () => undefined,
    NativeDatabase,
    NativeStatement,
    /** Closes the files that are still open, as the end of the app does. */
    end() {
      for (const engine of open) engine.close();
      open.clear();
    },
  };
}

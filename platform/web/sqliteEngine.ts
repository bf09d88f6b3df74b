import { Factory, SQLITE_OK, SQLITE_ROW } from '@journeyapps/wa-sqlite';
import type { SqlValue } from '@/platform/storage/sqlite.types';
import { DatabaseFiles } from './databaseFiles';
import type { SqliteCommand } from './sqliteMessages';

const setUp = [
  'PRAGMA journal_mode = MEMORY',
  'PRAGMA temp_store = MEMORY',
  // Whoever opens the browser's own tools on a shared tablet reads the pages of the file: what was deleted must not lie there.
  'PRAGMA secure_delete = ON',
  // In KiB. Asking the browser for a page takes a millisecond: an import of 50,000 products needs four times as long with
  // a quarter of this.
  'PRAGMA cache_size = -32000',
];

/**
 * The engine as it was compiled, and where the rest of it lies. It comes from another package than the JavaScript that calls
 * it: that one's engine is half as large again to download, and this one's JavaScript can't wait for pages of the file.
 */
export interface SqliteBuild {
  createModule: (options: { locateFile: () => string }) => Promise<object>;
  wasmAddress: string;
}

async function loadSqlite({ createModule, wasmAddress }: SqliteBuild) {
  const module = await createModule({ locateFile: () => wasmAddress });
  const sqlite = Factory(module);
  const storage = new DatabaseFiles('korvel', module);
  sqlite.vfs_register(storage, true);
  return { sqlite, storage, bindText: createTextBinder(module as EngineMemory) };
}

/** Whole numbers stay whole in the file, also beyond 32 bits. */
function toBinding(value: SqlValue | undefined) {
  // The engine would leave a value that is missing at what the row before had there.
  if (value === undefined) return null;
  return typeof value === 'number' && Number.isSafeInteger(value) && value !== (value | 0)
    ? BigInt(value)
    : value;
}

/** What the engine lets its callers do with its memory. */
interface EngineMemory {
  HEAPU8: Uint8Array;
  _sqlite3_malloc(size: number): number;
  _sqlite3_free(address: number): void;
  _sqlite3_bind_text(
    statement: number,
    place: number,
    address: number,
    length: number,
    keeps: number,
  ): number;
}

/** The engine makes a copy of its own. */
const TRANSIENT = -1;
const SHORT = 40;

/**
 * Binds texts by way of one piece of the engine's memory. The package asks for a new one each time: with thousands of records
 * that took as long as to store them.
 */
function createTextBinder(memory: EngineMemory) {
  const encoder = new TextEncoder();
  let address = 0;
  let room = 0;

  function write(text: string): number {
    const most = text.length * 3;
    // An address of zero would stand for no text at all.
    if (most > room || !address) {
      memory._sqlite3_free(address);
      room = Math.max(most, 65_536);
      address = memory._sqlite3_malloc(room);
      if (!address) {
        room = 0;
        throw new Error('The database has no memory left.');
      }
    }
    const { HEAPU8: bytes } = memory;
    if (text.length <= SHORT) {
      let length = 0;
      for (; length < text.length; length += 1) {
        const code = text.charCodeAt(length);
        if (code > 127) break;
        bytes[address + length] = code;
      }
      if (length === text.length) return length;
    }
    return encoder.encodeInto(text, bytes.subarray(address, address + most)).written;
  }

  return (statement: number, place: number, text: string) => {
    const length = write(text);
    const code = memory._sqlite3_bind_text(statement, place, address, length, TRANSIENT);
    if (code !== SQLITE_OK) throw new Error(`The database did not take a text (${code}).`);
  };
}

function toValue(value: ReturnType<SQLiteAPI['column']>) {
  // Bytes lie in the engine's own memory, which the next statement uses again.
  if (value instanceof Uint8Array) return value.slice();
  return typeof value === 'bigint' ? Number(value) : value;
}

type Sqlite = Awaited<ReturnType<typeof loadSqlite>>;

function openFile({ sqlite, bindText }: Sqlite, database: number) {
  function bind(statement: number, params: readonly SqlValue[]) {
    // With several statements in one text, each takes as many values as it asks for.
    const count = Math.min(sqlite.bind_parameter_count(statement), params.length);
    for (let place = 1; place <= count; place += 1) {
      const value = params[place - 1];
      if (typeof value === 'string') bindText(statement, place, value);
      else sqlite.bind(statement, place, toBinding(value));
    }
  }

  async function all(sql: string, params: readonly SqlValue[]): Promise<Array<Record<string, unknown>>> {
    const rows: Array<Record<string, unknown>> = [];
    for await (const statement of sqlite.statements(database, sql)) {
      bind(statement, params);
      const names = sqlite.column_names(statement);
      while ((await sqlite.step(statement)) === SQLITE_ROW) {
        rows.push(
          Object.fromEntries(names.map((name, index) => [name, toValue(sqlite.column(statement, index))])),
        );
      }
    }
    return rows;
  }

  async function runMany(sql: string, rows: ReadonlyArray<readonly SqlValue[]>) {
    await all('BEGIN IMMEDIATE', []);
    try {
      for await (const statement of sqlite.statements(database, sql)) {
        for (const row of rows) {
          bind(statement, row);
          await sqlite.step(statement);
          await sqlite.reset(statement);
        }
      }
      await all('COMMIT', []);
    } catch (error) {
      if (!sqlite.get_autocommit(database)) await all('ROLLBACK', []);
      throw error;
    }
  }

  return async function execute(command: SqliteCommand): Promise<unknown> {
    switch (command.kind) {
      case 'take':
        return all('PRAGMA locking_mode = EXCLUSIVE', []);
      case 'leave':
        await all('PRAGMA locking_mode = NORMAL', []);
        // The engine lets go with the next statement that looks into the file.
        return all('SELECT 1 FROM sqlite_schema LIMIT 1', []);
      case 'run':
        await all(command.sql, command.params);
        return { changes: sqlite.changes(database) };
      case 'all':
        return all(command.sql, command.params);
      case 'runMany':
        return runMany(command.sql, command.rows);
      case 'close':
        return sqlite.close(database);
    }
  };
}

/** Runs one command after the other: the engine cannot be entered twice, not even for two files. */
export function createSqliteEngine(build: SqliteBuild) {
  let loading: ReturnType<typeof loadSqlite> | undefined;
  const files = new Map<string, ReturnType<typeof openFile>>();

  async function open(loaded: Sqlite, fileName: string) {
    const file = openFile(loaded, await loaded.sqlite.open_v2(fileName));
    for (const sql of setUp) await file({ kind: 'all', sql, params: [] });
    files.set(fileName, file);
    return file;
  }

  async function close(fileName: string) {
    const file = files.get(fileName);
    files.delete(fileName);
    await file?.({ kind: 'close' });
  }

  return async function execute(fileName: string, command: SqliteCommand): Promise<unknown> {
    // After a failure, the next call has the engine fetched again.
    loading ??= loadSqlite(build).catch((error) => {
      loading = undefined;
      throw error;
    });
    const loaded = await loading;
    if (command.kind === 'wake') return;
    if (command.kind === 'close') return close(fileName);
    const file = files.get(fileName) ?? (await open(loaded, fileName));
    try {
      return await file(command);
    } catch (error) {
      // What the engine remembers of the file is not what is stored: it has to look again.
      if (loaded.storage.failureOf(fileName)) await close(fileName);
      throw error;
    }
  };
}

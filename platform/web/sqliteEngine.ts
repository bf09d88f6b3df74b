import './importMetaAddress';
import { Factory, SQLITE_ROW } from '@journeyapps/wa-sqlite';
import createModule from '@journeyapps/wa-sqlite/dist/wa-sqlite-async.mjs';
import { IDBBatchAtomicVFS } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';
import type { SqlValue } from '@/platform/sqlite.types';
import type { SqliteCommand } from './sqliteMessages';

// The package's types describe an older file system of that name.
const FileSystem = IDBBatchAtomicVFS as unknown as {
  create(name: string, module: object): Promise<SQLiteVFS>;
};

async function loadSqlite(wasmAddress: string): Promise<SQLiteAPI> {
  const module = await createModule({ locateFile: () => wasmAddress });
  const sqlite = Factory(module);
  sqlite.vfs_register(await FileSystem.create('korvel-sqlite', module), true);
  return sqlite;
}

/** Whole numbers stay whole in the file, also beyond 32 bits. */
function toBinding(value: SqlValue) {
  return typeof value === 'number' && Number.isSafeInteger(value) && value !== (value | 0)
    ? BigInt(value)
    : value;
}

function toValue(value: ReturnType<SQLiteAPI['column']>) {
  // Bytes lie in the engine's own memory, which the next statement uses again.
  if (value instanceof Uint8Array) return value.slice();
  return typeof value === 'bigint' ? Number(value) : value;
}

function openFile(sqlite: SQLiteAPI, database: number) {
  async function all(sql: string, params: readonly SqlValue[]): Promise<Array<Record<string, unknown>>> {
    const rows: Array<Record<string, unknown>> = [];
    for await (const statement of sqlite.statements(database, sql)) {
      sqlite.bind_collection(statement, params.map(toBinding));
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
          sqlite.bind_collection(statement, row.map(toBinding));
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
      case 'open':
        return null;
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
export function createSqliteEngine(wasmAddress: string) {
  let loading: Promise<SQLiteAPI> | undefined;
  const files = new Map<string, ReturnType<typeof openFile>>();

  return async function execute(fileName: string, command: SqliteCommand): Promise<unknown> {
    loading ??= loadSqlite(wasmAddress);
    const sqlite = await loading;
    const file = files.get(fileName) ?? openFile(sqlite, await sqlite.open_v2(fileName));
    files.set(fileName, file);
    if (command.kind === 'close') files.delete(fileName);
    return file(command);
  };
}

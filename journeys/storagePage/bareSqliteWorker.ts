import '@/platform/web/importMetaAddress';
import { Factory } from '@journeyapps/wa-sqlite';
import createModule from '@journeyapps/wa-sqlite/dist/wa-sqlite-async.mjs';
import wasmAddress from '@journeyapps/wa-sqlite/dist/wa-sqlite-async.wasm';
import { IDBBatchAtomicVFS } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';

// The package as it comes, with the file system that it recommends for several tabs.
const FileSystem = IDBBatchAtomicVFS as unknown as {
  create(name: string, module: object): Promise<SQLiteVFS>;
};

async function open() {
  const module = await createModule({ locateFile: () => wasmAddress });
  const sqlite = Factory(module);
  sqlite.vfs_register(await FileSystem.create('bare-sqlite', module), true);
  return { sqlite, database: await sqlite.open_v2('bare.db') };
}

const opening = open();

/** Runs one statement for each row, all in one transaction or each in its own; answers when all are stored. */
globalThis.onmessage = async ({ data }: MessageEvent<{ sql: string; rows: string[][]; asOne: boolean }>) => {
  const { sqlite, database } = await opening;
  if (data.asOne) await sqlite.exec(database, 'BEGIN');
  for await (const statement of sqlite.statements(database, data.sql)) {
    for (const row of data.rows) {
      sqlite.bind_collection(statement, row);
      await sqlite.step(statement);
      await sqlite.reset(statement);
    }
  }
  if (data.asOne) await sqlite.exec(database, 'COMMIT');
  globalThis.postMessage(null);
};

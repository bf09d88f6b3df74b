import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Database } from 'node-sqlite3-wasm';
import { createDatabaseOpener } from './sqlDatabase';
import { createSqlKeyValueStore } from './sqlKeyValueStore';
import { isStorageFullError } from './storageErrors';
import { connectionTo } from './testing/sqlite';
import { type StorageMachine, storageCases } from './testing/storageCases';

/** The phone's stores, on files of this machine. */
function createPhone(folder: string): StorageMachine {
  let open = new Map<string, Database>();
  let room: number | undefined;

  function start() {
    const openDatabase = createDatabaseOpener(async (fileName) => {
      const database = new Database(join(folder, fileName));
      open.set(fileName, database);
      if (room) database.run(`PRAGMA max_page_count = ${Math.floor(room / 4096)}`);
      return connectionTo(database);
    });
    return {
      openDatabase,
      keyValueStore: createSqlKeyValueStore(() => openDatabase('key-value.db')),
      isStorageFullError,
    };
  }

  let device = start();
  return {
    openTab: async () => ({
      run: async (work, input) => work(device, input as never),
      async reload() {
        // Whatever is still queued finds its file gone.
        for (const database of open.values()) database.close();
        open = new Map();
        device = start();
      },
    }),
    async limitRoom(bytes) {
      room = bytes;
    },
  };
}

describe('the stores of the phone', () => {
  let folder = '';

  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'korvel-storage-'));
  });
  afterEach(() => rmSync(folder, { recursive: true, force: true }));

  test.each(storageCases)('$name', ({ run }) => run(createPhone(folder)));
});

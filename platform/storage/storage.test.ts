import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createNativeSqlite } from '@/platform/testing/nativeSqlite';
import { type StorageDevice, type StorageMachine, storageCases } from '@/platform/testing/storageCases';

let mockNative: ReturnType<typeof createNativeSqlite>;

jest.mock('expo', () => ({ requireNativeModule: () => mockNative }));
jest.mock('expo/devtools', () => ({ getDevToolsPluginClientAsync: async () => null }));

/** The phone's own stores, started anew on files of this machine. */
function createPhone(folder: string): StorageMachine {
  let room: number | undefined;

  function start(): StorageDevice {
    mockNative = createNativeSqlite(folder, room);
    jest.resetModules();
    return {
      ...(require('./keyValueStore') as typeof import('./keyValueStore')),
      ...(require('./sqlite') as typeof import('./sqlite')),
      ...(require('./storageErrors') as typeof import('./storageErrors')),
    };
  }

  let device: StorageDevice | undefined;
  return {
    openTab: async () => ({
      run: async (work, input) => {
        device ??= start();
        return work(device, input as never);
      },
      async reload() {
        // Whatever is still queued finds its file gone.
        mockNative.end();
        device = undefined;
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

import { deletePages } from '@/platform/web/databasePages';
import { createLease, type EarlyLock } from '@/platform/web/lease';
import {
  lockNameOf,
  type SqliteAnswer,
  type SqliteCommand,
  type SqliteRequest,
} from '@/platform/web/sqliteMessages';
import { createDatabaseOpener, type SqlConnection } from './sqlDatabase';

export type { SqlDatabase, SqlExecutor, SqlValue } from './sqlite.types';

interface Caller {
  request: SqliteRequest;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

const callers = new Map<number, Caller>();
let worker: Worker | undefined;
let lastId = 0;
/** Code that can halt while it waits for a page of the file makes the engine a third smaller, and quicker. */
let maySuspend = 'Suspending' in WebAssembly;

/** Somebody waits for an answer: on a first visit also for the engine itself. */
export const isDatabaseAsked = () => callers.size > 0;

function failAll(error: Error) {
  for (const caller of callers.values()) caller.reject(error);
  callers.clear();
}

/** The page's own head has started it by now: see `earlyDatabase`. */
function openWorker(): Worker {
  const { korvelDatabase: early } = globalThis as { korvelDatabase?: Worker };
  if (early) {
    // If this worker could not start, the next call starts another.
    Object.assign(globalThis, { korvelDatabase: undefined });
    return early;
  }
  // The bundler knows this form alone, and puts the address of the worker's own bundle in its place.
  return maySuspend
    ? new Worker(new URL('../web/suspendingSqliteWorker', window.location.href))
    : new Worker(new URL('../web/sqliteWorker', window.location.href));
}

function startWorker(): Worker {
  // Without this the browser may throw the business's records away when the device runs short of room.
  navigator.storage?.persist?.().catch(() => undefined);
  const started = openWorker();
  let answers = false;
  started.onmessage = ({ data }: MessageEvent<SqliteAnswer>) => {
    answers = true;
    const caller = callers.get(data.id);
    callers.delete(data.id);
    if ('error' in data) caller?.reject(new Error(data.error));
    else caller?.resolve(data.result);
  };
  started.onerror = (event) => {
    // A worker that has answered may be in the middle of a transaction, which another could not go on with.
    if (answers) return;
    worker = undefined;
    started.terminate();
    if (maySuspend) {
      // A browser that was renewed while it is offline has kept the other one.
      maySuspend = false;
      worker = startWorker();
      for (const { request } of callers.values()) worker.postMessage(request);
      return;
    }
    failAll(new Error(event.message || 'The database could not be started in this browser.'));
  };
  return started;
}

function send(fileName: string, command: SqliteCommand): Promise<unknown> {
  worker ??= startWorker();
  const target = worker;
  return new Promise((resolve, reject) => {
    lastId += 1;
    const request: SqliteRequest = { id: lastId, fileName, command };
    callers.set(lastId, { request, resolve, reject });
    target.postMessage(request);
  });
}

/** Has the engine fetched before anybody asks for a file. */
export function wakeDatabase(): void {
  // If the engine doesn't come, the first who needs a file hears why.
  send('', { kind: 'wake' }).catch(() => undefined);
}

/** Tells the head of the next page which file to open. */
const LAST_FILE_KEY = 'korvel.lastDatabase';

/** Held outside the worker: a tab that waits for one file must still get on with its others. */
const leaseOf = (fileName: string, early?: EarlyLock) =>
  createLease(
    lockNameOf(fileName),
    {
      take() {
        // The next statement tells what is wrong with the file.
        send(fileName, { kind: 'take' }).catch(() => undefined);
        // A browser may refuse to keep it: then the next page opens its file later.
        try {
          if (localStorage.getItem(LAST_FILE_KEY) !== fileName) localStorage.setItem(LAST_FILE_KEY, fileName);
        } catch {}
      },
      leave: () => send(fileName, { kind: 'leave' }),
    },
    early,
  );

/** The page's head has had the file opened that was used last, while this code was still on its way: see `startEarly`. */
function adoptEarlyLease() {
  const page = globalThis as { korvelHeldFile?: string };
  const fileName = page.korvelHeldFile;
  // Whatever the head began is this code's from now on.
  page.korvelHeldFile = undefined;
  if (!fileName) return undefined;
  // The worker holds the lock, and lets go of it when it leaves the file.
  const lock: EarlyLock = send(fileName, { kind: 'hold' }).then(
    () => () => undefined,
    () => undefined,
  );
  return { fileName, use: leaseOf(fileName, lock) };
}

let earlyLease = adoptEarlyLease();

/** A file was in use at the last visit, and is open by now. */
export const isFileOpenEarly = (): boolean => earlyLease !== undefined;

function takeEarlyLease(fileName: string) {
  if (earlyLease?.fileName !== fileName) return undefined;
  const { use } = earlyLease;
  earlyLease = undefined;
  return use;
}

async function connect(fileName: string): Promise<SqlConnection> {
  return {
    run: (sql, params) => send(fileName, { kind: 'run', sql, params }) as Promise<{ changes: number }>,
    all: (sql, params) => send(fileName, { kind: 'all', sql, params }) as Promise<unknown[]>,
    script: async (sql) => {
      await send(fileName, { kind: 'all', sql, params: [] });
    },
    runMany: async (sql, rows) => {
      await send(fileName, { kind: 'runMany', sql, rows });
    },
    close: async () => {
      await send(fileName, { kind: 'close' });
    },
    isInTurn: true,
    exclusively: takeEarlyLease(fileName) ?? leaseOf(fileName),
  };
}

export const openDatabase = createDatabaseOpener(connect);

/** Deletes a file. One that isn't there counts as deleted. */
export async function deleteDatabase(fileName: string): Promise<boolean> {
  await send(fileName, { kind: 'close' });
  await deletePages(fileName);
  return true;
}

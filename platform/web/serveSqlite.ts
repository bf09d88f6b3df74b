import { createTaskQueue } from '@/platform/values/taskQueue';
import { createSqliteEngine, type SqliteBuild } from './sqliteEngine';
import { lockNameOf, type SqliteAnswer, type SqliteCommand, type SqliteRequest } from './sqliteMessages';

function answer(message: SqliteAnswer) {
  globalThis.postMessage(message);
}

/** The locks between tabs that this worker holds, by what they guard: how to give them back. */
const held = new Map<string, { isMine: Promise<void>; free(): void }>();

/** Asked for here, a lock comes also while the page is busy with its own code. */
function hold(fileName: string): Promise<void> {
  const known = held.get(fileName);
  if (known) return known.isMine;
  let free = () => {};
  const isFree = new Promise<void>((resolve) => {
    free = resolve;
  });
  const isMine = new Promise<void>((granted, refused) => {
    navigator.locks
      .request(lockNameOf(fileName), () => {
        granted();
        return isFree;
      })
      .catch(refused);
  });
  held.set(fileName, { isMine, free });
  return isMine;
}

/**
 * Makes this worker the database of its page. The compiled engine comes from another package than the code that calls it: the
 * caller's own also holds a service's code for syncing, which every first visit would wait for.
 */
export function serveSqlite(build: SqliteBuild): void {
  const execute = createSqliteEngine(build);
  const inTurn = createTaskQueue();
  const inTurnFor = (fileName: string, command: SqliteCommand) => inTurn(() => execute(fileName, command));

  async function holdOpen(fileName: string) {
    // Another tab may take its time, and other files are not to wait for it.
    inTurnFor('', { kind: 'wake' }).catch(() => undefined);
    await hold(fileName);
    // The next statement tells what is wrong with the file.
    inTurnFor(fileName, { kind: 'take' }).catch(() => undefined);
  }

  async function leave(fileName: string) {
    try {
      return await inTurnFor(fileName, { kind: 'leave' });
    } finally {
      held.get(fileName)?.free();
      held.delete(fileName);
    }
  }

  function answerTo({ fileName, command }: SqliteRequest): Promise<unknown> {
    if (command.kind === 'hold') return holdOpen(fileName);
    return command.kind === 'leave' ? leave(fileName) : inTurnFor(fileName, command);
  }

  globalThis.onmessage = ({ data }: MessageEvent<SqliteRequest>) => {
    const { id } = data;
    answerTo(data).then(
      (result) => answer({ id, result }),
      (error: unknown) => answer({ id, error: error instanceof Error ? error.message : String(error) }),
    );
  };
}

import { createTaskQueue } from '@/platform/values/taskQueue';
import { createSqliteEngine, type SqliteBuild } from './sqliteEngine';
import type { SqliteAnswer, SqliteRequest } from './sqliteMessages';

function answer(message: SqliteAnswer) {
  globalThis.postMessage(message);
}

/**
 * Makes this worker the database of its page. The compiled engine comes from another package than the code that calls it: the
 * caller's own also holds a service's code for syncing, which every first visit would wait for.
 */
export function serveSqlite(build: SqliteBuild): void {
  const execute = createSqliteEngine(build);
  const inTurn = createTaskQueue();
  globalThis.onmessage = ({ data: { id, fileName, command } }: MessageEvent<SqliteRequest>) => {
    inTurn(() => execute(fileName, command)).then(
      (result) => answer({ id, result }),
      (error: unknown) => answer({ id, error: error instanceof Error ? error.message : String(error) }),
    );
  };
}

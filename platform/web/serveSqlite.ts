import { createTaskQueue } from '@/platform/values/taskQueue';
import { createSqliteEngine, type SqliteBuild } from './sqliteEngine';
import type { SqliteAnswer, SqliteRequest } from './sqliteMessages';

function answer(message: SqliteAnswer) {
  globalThis.postMessage(message);
}

/** Makes this worker the database of its page. */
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

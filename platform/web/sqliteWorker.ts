import wasmAddress from '@journeyapps/wa-sqlite/dist/wa-sqlite-async.wasm';
import { createTaskQueue } from '@/platform/values/taskQueue';
import { createSqliteEngine } from './sqliteEngine';
import type { SqliteAnswer, SqliteRequest } from './sqliteMessages';

const execute = createSqliteEngine(wasmAddress);
const inTurn = createTaskQueue();

function answer(message: SqliteAnswer) {
  globalThis.postMessage(message);
}

globalThis.onmessage = ({ data: { id, fileName, command } }: MessageEvent<SqliteRequest>) => {
  inTurn(() => execute(fileName, command)).then(
    (result) => answer({ id, result }),
    (error: unknown) => answer({ id, error: error instanceof Error ? error.message : String(error) }),
  );
};

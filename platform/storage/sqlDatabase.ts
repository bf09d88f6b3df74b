import { createTaskQueue } from '@/platform/values/taskQueue';
import type { SqlDatabase, SqlExecutor, SqlValue } from './sqlite.types';

/** What a platform's SQLite binding has to offer: one open file, one statement at a time. */
export interface SqlConnection {
  run(sql: string, params: readonly SqlValue[]): Promise<{ changes: number }>;
  all(sql: string, params: readonly SqlValue[]): Promise<unknown[]>;
  script(sql: string): Promise<void>;
  /** The whole list in one transaction of its own. */
  runMany(sql: string, rows: ReadonlyArray<readonly SqlValue[]>): Promise<void>;
  close(): Promise<void>;
  /**
   * Runs the work while nobody else touches the file. Bindings need it only where others may have the same
   * file open.
   */
  exclusively?<T>(work: () => Promise<T>): Promise<T>;
  /** The file answers in the order that it was asked in, and may be asked again before it has answered. */
  isInTurn?: true;
}

/** Reads that wait for the same turn. */
interface Round {
  turn: Promise<unknown>;
  answers: Promise<unknown>[];
}

interface OpenFile {
  connection: Promise<SqlConnection>;
  enqueue: ReturnType<typeof createTaskQueue>;
  users: number;
  /** Takes more reads until it begins, or until something else has queued up behind it. */
  round?: Round;
}

function executorOf(connection: SqlConnection, assertOpen: () => void = () => undefined): SqlExecutor {
  const all = async <Row>(sql: string, params: readonly SqlValue[] = []) => {
    assertOpen();
    return (await connection.all(sql, params)) as Row[];
  };
  return {
    all,
    async run(sql, params = []) {
      assertOpen();
      return connection.run(sql, params);
    },
    async first<Row>(sql: string, params?: readonly SqlValue[]) {
      return (await all<Row>(sql, params))[0] ?? null;
    },
    async script(sql) {
      assertOpen();
      await connection.script(sql);
    },
  };
}

async function runTransaction<T>(
  connection: SqlConnection,
  work: (tx: SqlExecutor) => Promise<T>,
): Promise<T> {
  let over = false;
  const tx = executorOf(connection, () => {
    if (over) throw new Error('This transaction has ended: await every call inside it.');
  });
  await connection.run('BEGIN IMMEDIATE', []);
  try {
    const result = await work(tx);
    over = true;
    await connection.run('COMMIT', []);
    return result;
  } catch (error) {
    over = true;
    // An engine that is out of room has rolled back by itself; the first error is the one to tell.
    await connection.run('ROLLBACK', []).catch(() => undefined);
    throw error;
  }
}

/** Everyone who opens the same file shares one connection and one queue, and so never locks another out. */
export function createDatabaseOpener(connect: (fileName: string) => Promise<SqlConnection>) {
  const files = new Map<string, OpenFile>();

  function hold(fileName: string): OpenFile {
    const held = files.get(fileName) ?? {
      connection: connect(fileName),
      enqueue: createTaskQueue(),
      users: 0,
    };
    held.users += 1;
    files.set(fileName, held);
    return held;
  }

  return async function openDatabase(fileName: string): Promise<SqlDatabase> {
    const file = hold(fileName);
    const connection = await file.connection.catch((error: unknown) => {
      if (files.get(fileName) === file) files.delete(fileName);
      throw error;
    });
    const executor = executorOf(connection);
    let closed = false;
    const enqueue = <T>(task: () => Promise<T>): Promise<T> => {
      if (closed) return Promise.reject(new Error(`The database ${fileName} is closed.`));
      file.round = undefined;
      return file.enqueue(() => (connection.exclusively ? connection.exclusively(task) : task()));
    };
    function openRound(): Round {
      const answers: Promise<unknown>[] = [];
      let begin = () => {};
      const begun = new Promise<void>((resolve) => {
        begin = resolve;
      });
      const takeNoMore = () => {
        if (file.round === round) file.round = undefined;
      };
      const over = enqueue(async () => {
        takeNoMore();
        begin();
        await Promise.allSettled(answers);
      });
      // Where no turn came, the next read asks for one of its own.
      over.catch(takeNoMore);
      const round = { turn: Promise.race([begun, over]), answers };
      file.round = round;
      return round;
    }

    /** What a screen asks for at once is asked in one go: each answer would have to wait for a busy page before the next question. */
    function read<T>(task: () => Promise<T>): Promise<T> {
      if (!connection.isInTurn || closed) return enqueue(task);
      const { turn, answers } = file.round ?? openRound();
      const answer = turn.then(task);
      answers.push(answer);
      return answer;
    }
    return {
      run: (sql, params) => enqueue(() => executor.run(sql, params)),
      all: <Row>(sql: string, params?: readonly SqlValue[]) => read(() => executor.all<Row>(sql, params)),
      first: <Row>(sql: string, params?: readonly SqlValue[]) => read(() => executor.first<Row>(sql, params)),
      script: (sql) => enqueue(() => executor.script(sql)),
      transaction: (work) => enqueue(() => runTransaction(connection, work)),
      runMany: async (sql, rows) => {
        if (rows.length > 0) await enqueue(() => connection.runMany(sql, rows));
      },
      async close() {
        if (closed) return;
        closed = true;
        file.users -= 1;
        if (file.users > 0) return;
        if (files.get(fileName) === file) files.delete(fileName);
        await file.enqueue(() => connection.close());
      },
    };
  };
}

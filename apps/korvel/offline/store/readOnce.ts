import type { SqlExecutor } from '@/platform/storage/sqlite';

export interface ReadOnce<T> {
  (sql: SqlExecutor): Promise<T>;
  /** Keeps an answer that was read already. */
  tell(sql: SqlExecutor, answer: T): void;
}

/** Makes a question that many steps of one transaction ask: it is read for the first of them. */
export function readOnce<T>(read: (sql: SqlExecutor) => Promise<T>): ReadOnce<T> {
  const known = new WeakMap<SqlExecutor, Promise<T>>();
  const ask = (sql: SqlExecutor) => {
    const reading = known.get(sql) ?? read(sql);
    known.set(sql, reading);
    return reading;
  };
  return Object.assign(ask, {
    tell(sql: SqlExecutor, answer: T) {
      known.set(sql, Promise.resolve(answer));
    },
  });
}

import type { SqlExecutor } from '@/platform/storage/sqlite';

/** What many steps of one transaction ask for: it is read for the first of them. */
export function readOnce<T>(read: (sql: SqlExecutor) => Promise<T>): (sql: SqlExecutor) => Promise<T> {
  const known = new WeakMap<SqlExecutor, Promise<T>>();
  return (sql) => {
    const reading = known.get(sql) ?? read(sql);
    known.set(sql, reading);
    return reading;
  };
}

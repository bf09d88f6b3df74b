import type { SqlExecutor } from '@/platform/storage/sqlite';

/** Raised when the numbers below change. */
export const STATISTICS = 1;

const MANY = 1_000_000;
const STATE = /^(is|has)_|(^|_)(status|type|kind|counts|differs|resolved)$/;
/** For each column: one in how many records has the value that is looked for. */
const rarities: Readonly<Record<string, number>> = {
  business_id: 10,
  branch_id: 2,
  unit: 2,
  cashier: 2,
  program: 2,
  id: MANY,
};
const rarityOf = (column: string) => rarities[column] ?? (STATE.test(column) ? 100 : 1000);

/** The transactions in which statistics were written that SQLite has yet to read. */
const told = new WeakSet<SqlExecutor>();

/**
 * Tells SQLite how many records of a large business each index leaves to look at. Without that it takes all columns for
 * equally rare, and reads the cards of a whole branch to find those of one customer. What it would find out by itself on a
 * shop's first day is no better.
 */
export function statisticsOf(
  table: string,
  indexes: ReadonlyArray<{ name: string; columns: readonly string[] }>,
): string {
  const ofKey = { name: `sqlite_autoindex_${table}_1`, columns: ['business_id', 'id'] };
  const rows = [ofKey, ...indexes].map(({ name, columns }) => {
    let left = MANY;
    const counts = columns.map((column) => {
      left = Math.max(1, Math.floor(left / rarityOf(column)));
      return left;
    });
    return `('${table}', '${name}', '${[MANY, ...counts, 'noskipscan'].join(' ')}')`;
  });
  return `DELETE FROM sqlite_stat1 WHERE tbl = '${table}';
    INSERT INTO sqlite_stat1 (tbl, idx, stat) VALUES ${rows.join()}`;
}

/** Has SQLite make its table of statistics where there is none. The caller fills it. */
export async function openStatistics(sql: SqlExecutor): Promise<void> {
  if (!told.has(sql)) await sql.run('ANALYZE sqlite_schema');
  told.add(sql);
}

/** Has SQLite use the new statistics, at the end of the transaction and once for all tables. */
export async function useStatistics(sql: SqlExecutor): Promise<void> {
  if (told.has(sql)) await sql.run('ANALYZE sqlite_schema');
}

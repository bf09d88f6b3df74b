import type { SqlExecutor, SqlValue } from '@/platform/storage/sqlite';
import { openStatistics, STATISTICS, statisticsOf } from './indexStatistics';
import { addMissingColumns } from './storeDatabase';

/** By the transaction that asks: a start brings a hundred tables up to date, and reads this once. */
const layouts = new WeakMap<SqlExecutor, Promise<ReadonlyMap<string, string | null>>>();

async function readLayouts(sql: SqlExecutor): Promise<ReadonlyMap<string, string | null>> {
  await sql.run('CREATE TABLE IF NOT EXISTS layouts (name TEXT PRIMARY KEY, layout TEXT NOT NULL)');
  const rows = await sql.all<{ name: string; layout: string | null }>(
    "SELECT name, NULL AS layout FROM sqlite_schema WHERE type = 'table' UNION ALL SELECT name, layout FROM layouts",
  );
  return new Map(rows.map(({ name, layout }) => [name, layout]));
}

/** The layout that a table of the file has: null for one that never noted any, undefined where there is no table. */
async function storedLayout(sql: SqlExecutor, name: string): Promise<string | null | undefined> {
  const known = layouts.get(sql) ?? readLayouts(sql);
  layouts.set(sql, known);
  return (await known).get(name);
}

/** Whoever then brings the table up to date notes so in `layouts`. */
export const isStoredBefore = async (sql: SqlExecutor, name: string, layout: string): Promise<boolean> =>
  (await storedLayout(sql, name)) === layout;

/** The columns that every table of records has, before its own. */
export const FIXED_COLUMNS = ['business_id', 'branch_id', 'id', 'updated_at', 'value', 'base'];

export interface TableLayout {
  name: string;
  /** Raised when a column is computed in another way than before. */
  version: number;
  columns: readonly string[];
  /** Each behind `business_id`. */
  indexes: readonly string[];
  /** What the columns hold of a record. */
  valuesOf(value: string): readonly SqlValue[];
}

/** Rows of an earlier version get their columns computed anew. Most hold the same then, and writing costs more than reading. */
async function fillColumns(sql: SqlExecutor, { name, columns, valuesOf }: TableLayout) {
  const updates = columns.map((column) => `${column} = ?`).join();
  let after = 0;
  for (;;) {
    const rows = await sql.all<Record<string, SqlValue> & { rowid: number; value: string }>(
      `SELECT rowid, value, ${columns.join()} FROM ${name} WHERE rowid > ? ORDER BY rowid LIMIT 500`,
      [after],
    );
    for (const row of rows) {
      const values = valuesOf(row.value);
      if (columns.every((column, index) => row[column] === values[index])) continue;
      await sql.run(`UPDATE ${name} SET ${updates} WHERE rowid = ?`, [...values, row.rowid]);
    }
    const last = rows.at(-1);
    if (!last) return;
    after = last.rowid;
  }
}

/** Makes a table of records with its indexes, or brings that of an earlier version up to date. */
export async function prepareTable(sql: SqlExecutor, table: TableLayout): Promise<void> {
  const { name, version, columns, indexes } = table;
  // With the id a page is read off the index alone, in its order.
  const allIndexes = ['branch_id', ...indexes].map((index) => ({
    name: `${name}_by_${index.toLowerCase().replace(/[^a-z0-9]+/g, '_')}`,
    columns: ['business_id', ...index.split(', '), 'id'],
  }));
  const note = (part: string, state: string) =>
    `INSERT OR REPLACE INTO layouts VALUES ('${part}', '${state.replaceAll("'", "''")}')`;
  const missing: string[] = [];

  const layout = `${version}:${columns.join()}:${indexes.join(';')}`;
  const stored = await storedLayout(sql, name);
  if (stored !== layout) {
    if (stored !== undefined) {
      await addMissingColumns(sql, name, columns, '');
      if (columns.length > 0) await fillColumns(sql, table);
    }
    missing.push(
      `CREATE TABLE IF NOT EXISTS ${name} (
        business_id TEXT NOT NULL, branch_id TEXT NOT NULL, id TEXT NOT NULL, updated_at TEXT NOT NULL,
        value TEXT NOT NULL, base TEXT, ${columns.map((column) => `${column}, `).join('')}
        PRIMARY KEY (business_id, id))`,
      ...allIndexes.map(
        (index) => `CREATE INDEX IF NOT EXISTS ${index.name} ON ${name} (${index.columns.join(', ')})`,
      ),
      note(name, layout),
    );
  }
  const statistics = `${STATISTICS}:${indexes.join(';')}`;
  if (!(await isStoredBefore(sql, `${name} statistics`, statistics))) {
    await openStatistics(sql);
    missing.push(statisticsOf(name, allIndexes), note(`${name} statistics`, statistics));
  }
  // A shop's first day makes a hundred tables while its owner waits for the till.
  if (missing.length > 0) await sql.script(missing.join(';\n'));
}

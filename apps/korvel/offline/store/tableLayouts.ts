import type { SqlExecutor } from '@/platform/storage/sqlite';
import { fnv1a } from '@/platform/values/fnv1a';
import { openStatistics, STATISTICS, statisticsOf } from './indexStatistics';
import { isMade } from './madeNames';
import { readOnce } from './readOnce';
import { earlierWords, wordsIndexOf } from './searchWords';
import { addMissingColumns } from './storeDatabase';
import {
  type FilledTable,
  fillLater,
  leaveUnfilled,
  type MissingIndex,
  noteOfUnfilled,
  withoutFilling,
} from './unfilledColumns';

/** The noted layouts of the file, by name. They are read once: a start prepares a hundred tables. */
export const layoutsIn = readOnce(async (sql): Promise<ReadonlyMap<string, string>> => {
  if (!(await isMade(sql, 'layouts'))) {
    await sql.run('CREATE TABLE layouts (name TEXT PRIMARY KEY, layout TEXT NOT NULL)');
  }
  const rows = await sql.all<{ name: string; layout: string }>('SELECT name, layout FROM layouts');
  return new Map(rows.map(({ name, layout }) => [name, layout]));
});

/** The layout that a table of the file has: null for one that never noted any, undefined where there is no table. */
async function storedLayout(sql: SqlExecutor, name: string): Promise<string | null | undefined> {
  return (await layoutsIn(sql)).get(name) ?? ((await isMade(sql, name)) ? null : undefined);
}

/**
 * Whether the file has a table, index or trigger in this layout already. If not, the caller makes it, and
 * notes the layout in `layouts`.
 */
export const isStoredBefore = async (sql: SqlExecutor, name: string, layout: string): Promise<boolean> =>
  (await storedLayout(sql, name)) === layout;

/** Makes an index or a trigger, and makes it anew where an earlier version of the app wrote it in other words. */
export async function makeAsWritten(
  sql: SqlExecutor,
  kind: 'INDEX' | 'TRIGGER',
  name: string,
  definition: string,
): Promise<void> {
  const layout = String(fnv1a(definition));
  if (await isStoredBefore(sql, name, layout)) return;
  await withoutFilling(sql).script(`DROP ${kind} IF EXISTS ${name};
    CREATE ${kind} ${name} ${definition};
    INSERT OR REPLACE INTO layouts VALUES ('${name}', '${layout}')`);
}

/** The columns that every table of records has, before its own. */
export const FIXED_COLUMNS = ['business_id', 'branch_id', 'id', 'updated_at', 'value', 'base'];

export interface TableLayout extends FilledTable {
  /** Changes when a column is computed in another way than before. */
  version: number;
  /** The columns that each version has changed. A version that isn't named here has changed all. */
  changes?: Readonly<Record<number, readonly string[]>>;
  /** The columns of each index, behind `business_id`; behind WHERE, which rows it has. */
  indexes: readonly string[];
  /** The table is searched by the words of the column `search`. */
  isSearched: boolean;
}

/**
 * The columns that are new, or computed in another way than in the stored layout. Null: none was noted, so all of them.
 */
function changedColumns(stored: string | null, { version, columns, changes = {} }: TableLayout): string[] {
  const [before, known = ''] = stored?.split(':') ?? [];
  const kept = known.split(',');
  const changed = new Set(columns.filter((column) => !kept.includes(column)));
  const since = Number(before ?? 0);
  const named = Object.entries(changes).filter(([at]) => Number(at) > since && Number(at) <= version);
  // A version may be a hash: nobody counts up to it, and it may be lower than the one before.
  if (version < since || version - since > named.length) return [...columns];
  for (const [, list] of named) for (const column of list) changed.add(column);
  return columns.filter((column) => changed.has(column));
}

const indexNameOf = (table: string, index: string) =>
  `${table}_by_${index.toLowerCase().replace(/[^a-z0-9]+/g, '_')}`;

/**
 * The names of the indexes that a stored layout had. Other files make indexes with such names, too, which have to stay.
 */
const indexesOfLayout = (table: string, stored: string | null) => {
  const [, , ...indexes] = stored?.split(':') ?? [];
  return ['branch_id', ...indexes.join(':').split(';')].map((index) => indexNameOf(table, index));
};

/** Makes a table of records with its indexes, or brings that of an earlier version up to date. */
export async function prepareTable(sql: SqlExecutor, table: TableLayout): Promise<void> {
  const { name, version, columns, indexes, isSearched } = table;
  // Each index ends with the id, so that a page is read in its order. One on `branch_id` alone is only made
  // where no other begins with it.
  const isByBranch = indexes.some((index) => index.startsWith('branch_id,'));
  const allIndexes = [...(isByBranch ? [] : ['branch_id']), ...indexes].map((index) => {
    const [own = '', condition] = index.split(' WHERE ');
    return {
      name: indexNameOf(name, index),
      columns: ['business_id', ...own.split(', '), 'id'],
      condition: condition ? ` WHERE ${condition}` : '',
    };
  });
  const toMake = [
    ...allIndexes.map((index) => ({
      name: index.name,
      column: index.columns.find((column) => columns.includes(column)) ?? 'branch_id',
      sql: `CREATE INDEX IF NOT EXISTS ${index.name} ON ${name} (${index.columns.join(', ')})${index.condition}`,
    })),
    ...(isSearched ? [wordsIndexOf(name)] : []),
  ];
  const note = (part: string, state: string) =>
    `INSERT OR REPLACE INTO layouts VALUES ('${part}', '${state.replaceAll("'", "''")}')`;
  const missing: string[] = [];

  const layout = `${version}:${columns.join()}:${indexes.join(';')}${isSearched ? ';words' : ''}`;
  const stored = await storedLayout(sql, name);
  if (stored !== layout) {
    if (stored !== undefined) {
      await addMissingColumns(sql, name, columns, '');
    }
    missing.push(
      `CREATE TABLE IF NOT EXISTS ${name} (
        business_id TEXT NOT NULL, branch_id TEXT NOT NULL, id TEXT NOT NULL, updated_at TEXT NOT NULL,
        value TEXT NOT NULL, base TEXT, ${columns.map((column) => `${column}, `).join('')}
        PRIMARY KEY (business_id, id))`,
      ...(stored === undefined ? toMake.map((index) => index.sql) : []),
      note(name, layout),
    );
  }
  const statistics = `${STATISTICS}:${indexes.join(';')}`;
  if (!(await isStoredBefore(sql, `${name} statistics`, statistics))) {
    await openStatistics(sql);
    missing.push(statisticsOf(name, allIndexes), note(`${name} statistics`, statistics));
  }
  // A shop's first day makes a hundred tables while its owner waits for the till.
  if (missing.length > 0) await withoutFilling(sql).script(missing.join(';\n'));
  if (stored !== layout && stored !== undefined) {
    const made = await sql.all<{ name: string }>(
      "SELECT name FROM sqlite_schema WHERE (type = 'index' AND tbl_name = ?) OR name = ?",
      [name, wordsIndexOf(name).name],
    );
    const earlier = indexesOfLayout(name, stored);
    for (const { name: known } of made) {
      // An index that nobody reads any more would cost something with each write.
      const isOld = earlier.includes(known) && !allIndexes.some((index) => index.name === known);
      if (isOld) await sql.run(`DROP INDEX ${known}`);
    }
    const toCome: MissingIndex[] = [];
    for (const index of toMake.filter(({ name: wanted }) => !made.some((known) => known.name === wanted))) {
      if (index.name !== wordsIndexOf(name).name) toCome.push(index);
      else {
        await withoutFilling(sql).script(index.sql);
        const newest = await withoutFilling(sql).first<{ rowid: number | null }>(
          `SELECT max(rowid) AS rowid FROM ${name}`,
        );
        toCome.push(...earlierWords(name, newest?.rowid ?? 0));
      }
    }
    await leaveUnfilled(sql, table, changedColumns(stored, table), toCome);
  } else if (await storedLayout(sql, noteOfUnfilled(name))) await fillLater(sql, table);
}

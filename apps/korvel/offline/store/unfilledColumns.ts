import type { SqlExecutor, SqlValue } from '@/platform/storage/sqlite';

// After an update, existing rows get the columns that are new or computed in another way while people already sell:
// a few at a time, the newest first. An index over years of sales takes a browser seconds, and is made when nobody
// sells. A statement that reads such a column, or a table that triggers fill from it, has the rest done first.

export interface FilledTable {
  name: string;
  columns: readonly string[];
  /** The values of the columns for a record. */
  valuesOf(value: string): readonly SqlValue[];
}

export interface MissingIndex {
  /** The first column that not every table has: only statements that name it need the index. */
  column: string;
  sql: string;
  /** The statement only adds rows to an index that exists. */
  isPart?: true;
}

interface Unfilled {
  table: FilledTable;
  columns: readonly string[];
  indexed: readonly string[];
  /** Tables that triggers fill from these columns. */
  derived: Set<string>;
  /** Tables whose triggers read these columns: before anything is written there, the columns are filled. */
  readBy: Set<string>;
}

/** The work that is left, as the file notes it. */
interface Left {
  columns: readonly string[];
  /** The columns are still to be filled in the rows below this one. */
  below: number;
  indexes: readonly MissingIndex[];
}

/**
 * The columns still to be filled in the open file. What another tab has filled meanwhile is found to be done.
 */
const unfilled = new Map<string, Unfilled>();
export const areAllFilled = (): boolean => unfilled.size === 0;

export const noteOfUnfilled = (name: string) => `${name} to fill`;

async function readLeft(sql: SqlExecutor, name: string): Promise<Left | undefined> {
  const row = await sql.first<{ layout: string }>('SELECT layout FROM layouts WHERE name = ?', [
    noteOfUnfilled(name),
  ]);
  return row ? JSON.parse(row.layout) : undefined;
}

const writeLeft = (sql: SqlExecutor, name: string, left: Left) =>
  left.columns.length > 0 || left.indexes.length > 0
    ? sql.run('INSERT OR REPLACE INTO layouts VALUES (?, ?)', [noteOfUnfilled(name), JSON.stringify(left)])
    : sql.run('DELETE FROM layouts WHERE name = ?', [noteOfUnfilled(name)]);

const ROWS_OF_A_STEP = 500;
/** The rows of a step while a till may wait for the file. */
const FEW = 50;

/** The plain executor behind each one that `withFilled` has made. */
const plain = new WeakMap<SqlExecutor, SqlExecutor>();

/** The executor for statements that need no filled columns, even if they name some. */
export const withoutFilling = (sql: SqlExecutor): SqlExecutor => plain.get(sql) ?? sql;

/** Fills some rows. Answers whether there are more. */
async function fillSome(given: SqlExecutor, table: FilledTable, most: number): Promise<boolean> {
  const sql = withoutFilling(given);
  const { name, valuesOf } = table;
  const left = await readLeft(sql, name);
  if (!left || left.columns.length === 0) return false;
  // This version may no longer have a column that an earlier one had left to fill.
  const columns = left.columns.filter((column) => table.columns.includes(column));
  const places = columns.map((column) => table.columns.indexOf(column));
  const rows = await sql.all<Record<string, SqlValue> & { rowid: number; value: string }>(
    `SELECT rowid, ${['value', ...columns].join()} FROM ${name} WHERE rowid < ? ORDER BY rowid DESC LIMIT ?`,
    [left.below, most],
  );
  // Most rows have the right values already, and writing costs more than reading.
  const changed = rows.flatMap((row) => {
    const all = valuesOf(row.value);
    const values = places.map((place) => all[place] ?? null);
    return columns.some((column, index) => row[column] !== values[index]) ? [[row.rowid, ...values]] : [];
  });
  if (changed.length > 0) {
    const updates = columns.map((column, index) => `${column} = new.value ->> ${index + 1}`);
    await sql.run(
      `UPDATE ${name} SET ${updates.join()} FROM json_each(?) new WHERE ${name}.rowid = new.value ->> 0`,
      [JSON.stringify(changed)],
    );
  }
  const last = rows.at(-1);
  if (last && rows.length === most) {
    await writeLeft(sql, name, { ...left, below: last.rowid });
    return true;
  }
  await writeLeft(sql, name, { ...left, columns: [] });
  return false;
}

/** Makes an index, once the columns are filled. Answers whether there are more. */
async function indexOne(given: SqlExecutor, { name }: FilledTable): Promise<boolean> {
  const sql = withoutFilling(given);
  const left = await readLeft(sql, name);
  if (!left) return false;
  const [next, ...others] = left.indexes;
  if (next) await sql.run(next.sql);
  // SQLite would take a new index for the best of all until the next start, and read a whole branch by it.
  if (next && !next.isPart) await sql.run('ANALYZE sqlite_schema');
  await writeLeft(sql, name, { ...left, indexes: others });
  return others.length > 0;
}

async function finish(sql: SqlExecutor, table: FilledTable) {
  while (await fillSome(sql, table, ROWS_OF_A_STEP));
  while (await indexOne(sql, table));
}

const mentions = (sql: string, word: string) => new RegExp(`\\b${word}\\b`).test(sql);

/** The tables to which a statement writes, or those of a trigger. */
const targetsOf = (sql: string) =>
  [...sql.replace(/^.*?\bBEGIN\b/s, '').matchAll(/\b(?:INTO|UPDATE|DELETE FROM)\s+(\w+)/g)].flatMap(
    ([, target = '']) => (target === 'SET' ? [] : target),
  );

/**
 * Finds the tables that triggers fill from the columns. False: the triggers read or change this very table,
 * so that its columns have to be filled at once.
 */
async function findDerived(
  sql: SqlExecutor,
  { table, columns, derived, readBy }: Unfilled,
): Promise<boolean> {
  const triggers = await sql.all<{ place: string; sql: string }>(
    "SELECT tbl_name AS place, sql FROM sqlite_schema WHERE type = 'trigger'",
  );
  const readsRows = (text: string) => new RegExp(`\\b(FROM|JOIN)\\s+${table.name}\\b`).test(text);
  const using = triggers.filter((trigger) => columns.some((column) => mentions(trigger.sql, column)));
  for (const trigger of using) {
    if (trigger.place === table.name) {
      if (readsRows(trigger.sql)) return false;
      for (const target of targetsOf(trigger.sql)) derived.add(target);
    } else if (readsRows(trigger.sql)) readBy.add(trigger.place);
  }
  for (let known = -1; known !== derived.size; ) {
    known = derived.size;
    for (const trigger of triggers) {
      if (derived.has(trigger.place)) for (const target of targetsOf(trigger.sql)) derived.add(target);
    }
  }
  return !derived.has(table.name);
}

/** Statements that name columns and read none. */
const READS_NOTHING = /^\s*(CREATE (TRIGGER|(UNIQUE )?INDEX)|INSERT( OR \w+)? INTO \w+ \([^)]*\)\s*VALUES)\b/;
const ALL_COLUMNS = /\bSELECT (\w+\.)?\*/;

function needs(sql: string, { table, columns, indexed, derived, readBy }: Unfilled): boolean {
  if (readBy.size > 0 && targetsOf(sql).some((target) => readBy.has(target))) return true;
  if (READS_NOTHING.test(sql)) return false;
  if ([...derived].some((name) => mentions(sql, name))) return true;
  return (
    mentions(sql, table.name) &&
    ((columns.length > 0 && ALL_COLUMNS.test(sql)) ||
      [...columns, ...indexed].some((column) => mentions(sql, column)))
  );
}

/** The executor of a transaction that fills columns before a statement reads them. */
export function withFilled(sql: SqlExecutor): SqlExecutor {
  const filled = new Set<Unfilled>();
  async function fill(text: string) {
    for (const one of unfilled.values()) {
      if (filled.has(one) || !needs(text, one)) continue;
      await finish(sql, one.table);
      filled.add(one);
    }
  }
  const guarded: SqlExecutor = {
    async run(text, params) {
      await fill(text);
      return sql.run(text, params);
    },
    async all<Row>(text: string, params?: readonly SqlValue[]) {
      await fill(text);
      return sql.all<Row>(text, params);
    },
    async first<Row>(text: string, params?: readonly SqlValue[]) {
      await fill(text);
      return sql.first<Row>(text, params);
    },
    async script(text) {
      await fill(text);
      await sql.script(text);
    },
  };
  plain.set(guarded, sql);
  return guarded;
}

type Write = (work: (sql: SqlExecutor) => Promise<boolean>) => Promise<boolean>;

function forget(one: Unfilled) {
  if (unfilled.get(one.table.name) === one) unfilled.delete(one.table.name);
}

/** Fills what a statement reads outside of a transaction: others can write between the steps. */
export async function fillFor(text: string, write: Write): Promise<void> {
  for (const one of unfilled.values()) {
    if (!needs(text, one)) continue;
    while (await write((sql) => fillSome(sql, one.table, ROWS_OF_A_STEP)));
    while (await write((sql) => indexOne(sql, one.table)));
    forget(one);
  }
}

/** Fills the columns of a table in the background. `quiet` resolves when nobody has sold anything for a while. */
export async function fillBehind(
  name: string,
  write: Write,
  { idle, quiet }: Record<'idle' | 'quiet', () => Promise<unknown>>,
): Promise<void> {
  const one = unfilled.get(name);
  if (!one) return;
  while (await write((sql) => fillSome(sql, one.table, FEW))) await idle();
  do await quiet();
  while (await write((sql) => indexOne(sql, one.table)));
  forget(one);
}

/** Notes the columns and indexes that an existing table still needs, and has them filled later; a few rows at once. */
export async function leaveUnfilled(
  given: SqlExecutor,
  table: FilledTable,
  columns: readonly string[],
  indexes: readonly MissingIndex[],
): Promise<void> {
  const sql = withoutFilling(given);
  const left = await readLeft(sql, table.name);
  const newest = await sql.first<{ rowid: number | null }>(`SELECT max(rowid) AS rowid FROM ${table.name}`);
  await writeLeft(sql, table.name, {
    columns: [...new Set([...columns, ...(left?.columns ?? [])])],
    below: (newest?.rowid ?? 0) + 1,
    indexes: [...(left?.indexes.filter(({ isPart }) => isPart) ?? []), ...indexes],
  });
  if ((newest?.rowid ?? 0) > ROWS_OF_A_STEP) await fillLater(sql, table);
  else await finish(sql, table);
}

/** Takes up the noted columns and indexes of a table, also those from before the app was closed. */
export async function fillLater(given: SqlExecutor, table: FilledTable): Promise<void> {
  const left = await readLeft(withoutFilling(given), table.name);
  if (!left) return;
  const { columns, indexes } = left;
  const indexed = indexes.map(({ column }) => column);
  unfilled.set(table.name, { table, columns, indexed, derived: new Set(), readBy: new Set() });
}

/** Called once all tables and their triggers are there: finds what triggers fill from unfilled columns. */
export async function followUnfilled(given: SqlExecutor): Promise<void> {
  const sql = withoutFilling(given);
  for (const one of unfilled.values()) {
    if (!(await findDerived(sql, one))) await finish(sql, one.table);
  }
}

import { declareTable, readRows, type Together } from './businessFile';
import { isMade } from './madeNames';
import { deleteNotes, IDS_OF_A_STATEMENT, inSlices, placeholders } from './storeDatabase';
import type { BranchScope } from './storeRegistry';

// `relay_news` gives a number to each record that was changed here or came from elsewhere, in the transaction
// that stores the record. Each other device of the branch is sent what is above the number that it has confirmed.

declareTable({
  name: 'relay_news',
  async prepare(sql) {
    if (await isMade(sql, 'relay_untaken')) return;
    // The numbers go on after a reset: others remember how far they have heard.
    await sql.run(`CREATE TABLE IF NOT EXISTS relay_news (number INTEGER PRIMARY KEY AUTOINCREMENT, kind TEXT NOT NULL,
      business_id TEXT NOT NULL, branch_id TEXT NOT NULL, id TEXT NOT NULL, due INTEGER NOT NULL DEFAULT 0,
      removed_at TEXT, UNIQUE (business_id, kind, id))`);
    await sql.run(`CREATE TABLE IF NOT EXISTS relay_branches (business_id TEXT NOT NULL, branch_id TEXT NOT NULL,
      store TEXT NOT NULL, PRIMARY KEY (business_id, branch_id)) WITHOUT ROWID`);
    await sql.run(`CREATE TABLE IF NOT EXISTS relay_heard (branch_id TEXT NOT NULL, device TEXT NOT NULL,
      store TEXT NOT NULL, orders INTEGER NOT NULL, others INTEGER NOT NULL, PRIMARY KEY (branch_id, device)) WITHOUT ROWID`);
    await sql.run(`CREATE TABLE IF NOT EXISTS relay_untaken (business_id TEXT NOT NULL, branch_id TEXT NOT NULL,
      kind TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (business_id, kind, id)) WITHOUT ROWID`);
  },
  // The next `openNews` begins a new numbering: the other devices then read it from its start, and this one theirs.
  async emptyBranch({ businessId, branchId }, { sql }) {
    const branch = [businessId, branchId];
    await sql.run('DELETE FROM relay_news WHERE business_id = ? AND branch_id = ?', branch);
    await sql.run('DELETE FROM relay_heard WHERE branch_id = ?', [branchId]);
    await sql.run('DELETE FROM relay_untaken WHERE business_id = ? AND branch_id = ?', branch);
  },
});

/** The condition for rows whose changes are noted: their branch has opened its news. See `openNews`. */
export const isTold = (row: string) =>
  `EXISTS (SELECT 1 FROM relay_branches WHERE business_id = ${row}.business_id
     AND (branch_id = ${row}.branch_id OR ${row}.branch_id = ''))`;

export interface NewsRow {
  number: number;
  kind: string;
  id: string;
  /**
   * The time from which other devices are told. News from others waits a moment: most devices hear it from
   * the one that made it.
   */
  due: number;
  removed_at: string | null;
}

export const newsAfter = (
  { businessId, branchId }: BranchScope,
  number: number,
  kinds: readonly string[],
  limit: number,
): Promise<NewsRow[]> =>
  readRows(
    `SELECT number, kind, id, due, removed_at FROM relay_news
     WHERE number > ? AND business_id = ? AND branch_id IN (?, '') AND kind IN (${placeholders(kinds.length)})
     ORDER BY number LIMIT ?`,
    [number, businessId, branchId, ...kinds, limit],
  );

/**
 * How far a device has heard, in numbers of `relay_news`: one for orders with their goods, one for all else.
 * So an order waits for one batch of a long catalogue at most.
 */
export type UpTo = readonly [orders: number, others: number];

export interface Heard {
  store: string;
  upTo: UpTo;
}

export async function heardOf({ branchId }: BranchScope, device: string): Promise<Heard> {
  const [row] = await readRows<{ store: string; orders: number; others: number }>(
    'SELECT store, orders, others FROM relay_heard WHERE branch_id = ? AND device = ?',
    [branchId, device],
  );
  return row ? { store: row.store, upTo: [row.orders, row.others] } : { store: '', upTo: [0, 0] };
}

export const noteHeard = (
  { branchId }: BranchScope,
  device: string,
  { store, upTo }: Heard,
  { sql }: Together,
): Promise<unknown> =>
  sql.run('INSERT OR REPLACE INTO relay_heard VALUES (?, ?, ?, ?, ?)', [branchId, device, store, ...upTo]);

/** Puts off the news of records that came from elsewhere, the cloud included. */
export async function tellLater(
  kind: string,
  businessId: string,
  ids: readonly string[],
  waitMs: number,
  { sql }: Together,
): Promise<void> {
  for (const slice of inSlices(ids, IDS_OF_A_STATEMENT)) {
    await sql.run(
      `UPDATE relay_news SET due = ? WHERE business_id = ? AND kind = ? AND id IN (${placeholders(slice.length)})`,
      [Date.now() + waitMs, businessId, kind, ...slice],
    );
  }
}

/** Notes which records were removed, so that no older copy on another device brings them back. */
export async function noteRemoved(
  kind: string,
  records: ReadonlyArray<{ businessId: string; branchId?: string; id: string }>,
  removedAt: string,
  { sql }: Together,
): Promise<void> {
  if (!(await sql.first('SELECT 1 FROM relay_branches'))) return;
  for (const { businessId, branchId = '', id } of records) {
    await sql.run('DELETE FROM relay_news WHERE business_id = ? AND kind = ? AND id = ?', [
      businessId,
      kind,
      id,
    ]);
    await sql.run(
      `INSERT INTO relay_news (kind, id, removed_at, business_id, branch_id)
       SELECT ?, ?, ?, gone.business_id, gone.branch_id FROM (SELECT ? AS business_id, ? AS branch_id) gone
       WHERE ${isTold('gone')}`,
      [kind, id, removedAt, businessId, branchId],
    );
  }
}

export async function removalTimes(
  kind: string,
  businessId: string,
  ids: readonly string[],
  { sql }: Together,
): Promise<ReadonlyMap<string, string>> {
  const times = new Map<string, string>();
  for (const slice of inSlices(ids, IDS_OF_A_STATEMENT)) {
    const rows = await sql.all<{ id: string; removed_at: string }>(
      `SELECT id, removed_at FROM relay_news WHERE business_id = ? AND kind = ? AND removed_at IS NOT NULL
         AND id IN (${placeholders(slice.length)})`,
      [businessId, kind, ...slice],
    );
    for (const row of rows) times.set(row.id, row.removed_at);
  }
  return times;
}

/** Notes records that another device has told and the cloud hasn't: see `sendUntaken`. */
export async function noteUntaken(
  kind: string,
  { businessId, branchId }: BranchScope,
  ids: readonly string[],
  { sql }: Together,
): Promise<void> {
  for (const id of ids) {
    await sql.run('INSERT OR IGNORE INTO relay_untaken VALUES (?, ?, ?, ?)', [
      businessId,
      branchId,
      kind,
      id,
    ]);
  }
}

export const hasUntaken = async ({ businessId, branchId }: BranchScope): Promise<boolean> =>
  (
    await readRows('SELECT 1 FROM relay_untaken WHERE business_id = ? AND branch_id = ? LIMIT 1', [
      businessId,
      branchId,
    ])
  ).length > 0;

/** The ids that `noteUntaken` has noted: all, or those in `among`. */
export async function untakenOf(
  kind: string,
  { businessId }: { businessId: string },
  among?: readonly string[],
  together?: Together,
): Promise<string[]> {
  const found = await readRows<{ id: string }>(
    'SELECT id FROM relay_untaken WHERE business_id = ? AND kind = ?',
    [businessId, kind],
    together,
  );
  const ids = found.map(({ id }) => id);
  if (!among || ids.length === 0) return ids;
  const asked = new Set(among);
  return ids.filter((id) => asked.has(id));
}

export async function forgetUntaken(
  kind: string,
  businessId: string,
  ids: readonly string[],
  { sql }: Together,
): Promise<void> {
  await deleteNotes(sql, 'relay_untaken', { kind, businessId, ids });
}

import { declareTable, readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import type { WaitingRecord } from '@/apps/korvel/offline/store/recordTable';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

// What was deleted in the cloud, here or elsewhere. Of records that are there, each device can say that a restored cloud lacks them; that one
// has to go again, only this says.

declareTable({
  name: 'sent_removals',
  async prepare(sql) {
    await sql.run(`CREATE TABLE IF NOT EXISTS sent_removals (
      kind TEXT NOT NULL, business_id TEXT NOT NULL, branch_id TEXT NOT NULL, id TEXT NOT NULL, removed_at TEXT NOT NULL,
      entry TEXT NOT NULL, PRIMARY KEY (kind, business_id, id))`);
  },
  emptyBranch: ({ businessId, branchId }, { sql }) =>
    sql.run('DELETE FROM sent_removals WHERE business_id = ? AND branch_id = ?', [businessId, branchId]),
});

/** Nobody puts back an older copy. */
const KEPT_MS = 60 * 24 * 60 * 60_000;
const ROWS_OF_A_STATEMENT = 100;

export async function rememberRemovals(
  kind: string,
  removals: readonly WaitingRecord[],
  { sql }: Together,
): Promise<void> {
  if (removals.length === 0) return;
  await sql.run('DELETE FROM sent_removals WHERE removed_at < ?', [
    new Date(Date.now() - KEPT_MS).toISOString(),
  ]);
  for (const slice of inSlices(removals, ROWS_OF_A_STATEMENT)) {
    await sql.run(
      `INSERT OR REPLACE INTO sent_removals VALUES ${slice.map(() => `(${placeholders(6)})`).join(', ')}`,
      slice.flatMap((removal) => [
        kind,
        removal.businessId,
        removal.branchId ?? '',
        removal.id,
        removal.queuedAt,
        JSON.stringify(removal),
      ]),
    );
  }
}

/** Answers the removals without what somebody has entered anew since. */
export async function removalsSince(
  kind: string,
  { businessId, branchId }: BranchScope,
  since: string,
): Promise<WaitingRecord[]> {
  const rows = await readRows<{ entry: string }>(
    `SELECT entry FROM sent_removals s WHERE kind = ? AND business_id = ? AND branch_id IN ('', ?) AND removed_at > ?
       AND NOT EXISTS (SELECT 1 FROM ${kind} r WHERE r.business_id = s.business_id AND r.id = s.id AND r.updated_at > s.removed_at)`,
    [kind, businessId, branchId, since],
  );
  return rows.map(({ entry }) => JSON.parse(entry));
}

/**
 * Answers which id each of these names has now. What was deleted comes again under another one: with the old one, the cloud and the other
 * devices would still take its goods for those that are gone.
 */
export async function idsAnew(
  kind: string,
  businessId: string,
  names: readonly string[],
  idOf: (name: string, timesDeleted: number) => string,
  together?: Together,
): Promise<ReadonlyMap<string, string>> {
  const ids = new Map(names.map((name) => [name, idOf(name, 0)]));
  let asked = [...ids];
  for (let times = 1; asked.length > 0; times += 1) {
    const rows = await readRows<{ id: string }>(
      `SELECT a.value AS id FROM json_each(?) a WHERE NOT EXISTS (SELECT 1 FROM ${kind} r WHERE r.business_id = ? AND r.id = a.value)
         AND (EXISTS (SELECT 1 FROM sent_removals s WHERE s.kind = ? AND s.business_id = ? AND s.id = a.value)
           OR EXISTS (SELECT 1 FROM waiting w WHERE w.queue = ? AND w.business_id = ? AND w.id = a.value))`,
      [JSON.stringify(asked.map(([, id]) => id)), businessId, kind, businessId, kind, businessId],
      together,
    );
    const gone = new Set(rows.map(({ id }) => id));
    asked = asked.flatMap(([name, id]) => (gone.has(id) ? [[name, idOf(name, times)]] : []));
    for (const [name, id] of asked) ids.set(name, id);
  }
  return ids;
}

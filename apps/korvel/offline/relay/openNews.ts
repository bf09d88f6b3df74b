import { readRows, type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { RelayShare } from '@/apps/korvel/offline/store/kindOptions';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import { isTold } from '@/apps/korvel/offline/store/relayNews';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { makeAsWritten } from '@/apps/korvel/offline/store/tableLayouts';
import type { SqlExecutor } from '@/platform/storage/sqlite';
import { newUuid } from '@/platform/values/newUuid';

export type RelayedKind = RecordTable<BusinessRecord> & {
  options: RecordTable<BusinessRecord>['options'] & { relayed: RelayShare };
};

export const relayedKinds = (): RelayedKind[] =>
  recordKinds().filter((kind): kind is RelayedKind => kind.options.relayed !== undefined);

const DAY = 24 * 60 * 60 * 1000;
/**
 * Devices tell each other of closed orders and of sales for this long. Older ones are in the cloud, or nobody
 * asks for them.
 */
export const TOLD_FOR_MS = 3 * DAY;

/** Makes the triggers that number each changed record in `relay_news`, whichever tab or part of the app writes it. */
async function watch(sql: SqlExecutor, { name }: RelayedKind): Promise<void> {
  const note = `DELETE FROM relay_news WHERE business_id = NEW.business_id AND kind = '${name}' AND id = NEW.id;
    INSERT INTO relay_news (kind, business_id, branch_id, id) VALUES ('${name}', NEW.business_id, NEW.branch_id, NEW.id);`;
  const added = `AFTER INSERT ON ${name} WHEN ${isTold('NEW')} BEGIN ${note} END`;
  await makeAsWritten(sql, 'TRIGGER', `${name}_told_new`, added);
  const changed = `AFTER UPDATE OF value ON ${name}
    WHEN NEW.value IS NOT OLD.value AND ${isTold('NEW')} BEGIN ${note} END`;
  await makeAsWritten(sql, 'TRIGGER', `${name}_told_again`, changed);
}

export const isForGood = ({ options: { relayed } }: RelayedKind) =>
  relayed === 'catalog' || relayed === 'foodDefinitions';

const hasOpen = ({ options: { columns = {} } }: RelayedKind) => 'is_open' in columns;

/**
 * The id of this branch's numbering in `relay_news`. Undefined after a restore: the other devices must not go
 * on from the numbers of the old file.
 */
export async function openStore(
  { businessId, branchId }: BranchScope,
  together?: Together,
): Promise<string | undefined> {
  const [row] = await readRows<{ store: string }>(
    'SELECT store FROM relay_branches WHERE business_id = ? AND branch_id = ?',
    [businessId, branchId],
    together,
  );
  return row?.store;
}

/**
 * Opens the news: from now on the branch's other devices are told what happens here, and first what is open,
 * recent, or on the menu.
 */
export async function openNews({ businessId, branchId }: BranchScope): Promise<string> {
  return within(undefined, async (together) => {
    const { sql } = together;
    for (const kind of relayedKinds()) await watch(sql, kind);
    const since = new Date(Date.now() - TOLD_FOR_MS).toISOString();
    for (const kind of relayedKinds().filter((each) => !isForGood(each))) {
      await sql.run(
        `DELETE FROM relay_news WHERE kind = ? AND business_id = ? AND EXISTS (SELECT 1 FROM ${kind.name} known
           WHERE known.business_id = relay_news.business_id AND known.id = relay_news.id AND updated_at < ?
           ${hasOpen(kind) ? 'AND is_open = 0' : ''})`,
        [kind.name, businessId, since],
      );
    }
    await sql.run('DELETE FROM relay_news WHERE removed_at < ?', [since]);
    const known = await openStore({ businessId, branchId }, together);
    if (known) return known;
    const store = newUuid();
    await sql.run('INSERT INTO relay_branches VALUES (?, ?, ?)', [businessId, branchId, store]);
    for (const kind of relayedKinds()) {
      const isOpen = hasOpen(kind) ? 'OR is_open = 1' : '';
      await sql.run(
        `INSERT OR IGNORE INTO relay_news (kind, business_id, branch_id, id)
         SELECT ?, business_id, branch_id, id FROM ${kind.name}
         WHERE business_id = ? AND branch_id IN (?, '') AND (updated_at >= ? ${isOpen}) ORDER BY rowid`,
        [kind.name, businessId, branchId, isForGood(kind) ? '' : since],
      );
    }
    return store;
  });
}

/** This device has left the branch: its changes are no longer noted for the others. */
export const closeNews = ({ businessId, branchId }: BranchScope): Promise<unknown> =>
  within(undefined, async ({ sql }) => {
    await sql.run('DELETE FROM relay_branches WHERE business_id = ? AND branch_id = ?', [
      businessId,
      branchId,
    ]);
    await sql.run('DELETE FROM relay_heard WHERE branch_id = ?', [branchId]);
    await sql.run("DELETE FROM relay_news WHERE business_id = ? AND branch_id IN (?, '')", [
      businessId,
      branchId,
    ]);
  });

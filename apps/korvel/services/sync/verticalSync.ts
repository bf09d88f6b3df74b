import { businessModuleStateStore } from '@/apps/korvel/offline/sync/businessModuleStateStore';
import {
  changedAtOf,
  mergeVerticalRows,
  newestRows,
  type PulledVerticalRow,
} from '@/apps/korvel/offline/sync/mergeVerticalRows';
import { mergeVerticalPosProjection } from '@/apps/korvel/offline/sync/verticalPosCache';
import { projectVerticalRows } from '@/apps/korvel/offline/sync/verticalProjections';
import { mutationTarget } from '@/apps/korvel/offline/sync/verticalQueue';
import { supabase } from '@/platform/supabase';
import type { JsonRecord, ModuleSyncChange } from './moduleSyncRecords';
import { VERTICAL_MUTATIONS_TABLE } from './verticalOutbox';

type CloudClient = NonNullable<typeof supabase>;

const IDS_A_REQUEST = 400;
const ENTITIES_A_REQUEST = 100;
const ROWS_A_PAGE = 500;
export const VERTICAL_ROW_COLUMNS = 'id, entity_type, entity_local_id, operation, payload, client_updated_at';

const asRecord = (value: unknown): JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as JsonRecord) : {};

export function toPulledRow(value: unknown): PulledVerticalRow {
  const row = asRecord(value);
  return {
    id: String(row.id ?? ''),
    entityType: String(row.entityType ?? row.entity_type ?? ''),
    entityId: String(row.entityId ?? row.entity_local_id ?? ''),
    operation: String(row.operation ?? 'upsert'),
    payload: asRecord(row.payload),
    changedAt: String(row.changedAt ?? row.client_updated_at ?? ''),
  };
}

function slices<T>(items: readonly T[], size: number): T[][] {
  const count = Math.ceil(items.length / size);
  return Array.from({ length: count }, (_, index) => items.slice(index * size, (index + 1) * size));
}

async function readRows(cloud: CloudClient, businessId: string, ids: readonly string[]) {
  const rows: PulledVerticalRow[] = [];
  for (const slice of slices(ids, IDS_A_REQUEST)) {
    const { data } = await cloud
      .from(VERTICAL_MUTATIONS_TABLE)
      .select(VERTICAL_ROW_COLUMNS)
      .eq('business_id', businessId)
      .in('id', slice)
      .throwOnError();
    rows.push(...data.map(toPulledRow));
  }
  return rows;
}

/** PostgREST's filter for rows that may hold against one of these: later ones, and those of a higher count of writes. */
function rivalsOf(rows: readonly PulledVerticalRow[]): string {
  const oldest = Math.min(...rows.map(changedAtOf).filter(Number.isFinite));
  const later = `client_updated_at.gte.${new Date(Number.isFinite(oldest) ? oldest : 0).toISOString()}`;
  const revisions = rows.flatMap(({ payload: { revision } }) =>
    typeof revision === 'number' ? revision : [],
  );
  return revisions.length > 0 ? `${later},payload->revision.gt.${Math.min(...revisions)}` : later;
}

/**
 * A device that was offline uploads old changes late, and this one leaves a record alone while its own change waits. So
 * the copy of each record that holds is looked for among all that the cloud has; only that one is then fetched whole.
 */
async function readHoldingRows(
  cloud: CloudClient,
  businessId: string,
  changed: readonly PulledVerticalRow[],
) {
  const found: PulledVerticalRow[] = [];
  for (const slice of slices(newestRows(changed), ENTITIES_A_REQUEST)) {
    const { data } = await cloud
      .from(VERTICAL_MUTATIONS_TABLE)
      .select('id, entity_type, entity_local_id, client_updated_at, revision:payload->revision')
      .eq('business_id', businessId)
      .in('entity_local_id', [...new Set(slice.map((row) => row.entityId))])
      .or(rivalsOf(slice))
      .order('client_updated_at', { ascending: false })
      .order('id', { ascending: false })
      .throwOnError();
    const targets = new Set(slice.map(mutationTarget));
    const rivals = data.map(({ revision, ...row }) => toPulledRow({ ...row, payload: { revision } }));
    found.push(...rivals.filter((row) => targets.has(mutationTarget(row))));
  }
  const known = new Set(changed.map((row) => row.id));
  const missing = newestRows([...changed, ...found]).filter((row) => !known.has(row.id));
  return readRows(
    cloud,
    businessId,
    missing.map((row) => row.id),
  );
}

/** The notices that point at stored mutation rows. */
export const mutationNotices = (changes: readonly ModuleSyncChange[]): ModuleSyncChange[] =>
  changes.filter((change) => change.table === VERTICAL_MUTATIONS_TABLE && change.operation !== 'DELETE');

/** What the cloud now holds of the records that the given notices are about. */
export async function readChangedRows(
  cloud: CloudClient,
  businessId: string,
  notices: readonly ModuleSyncChange[],
): Promise<PulledVerticalRow[]> {
  if (notices.length === 0) return [];
  const delivered = notices.flatMap(({ record }) => (record ? [toPulledRow(record)] : []));
  const missing = new Set(notices.map((change) => change.entityId));
  for (const row of delivered) missing.delete(row.id);
  const changed = [...delivered, ...(await readRows(cloud, businessId, [...missing]))];
  return [...changed, ...(await readHoldingRows(cloud, businessId, changed))];
}

/** Merges pulled rows into the business's payload and answers those that hold afterwards. */
export async function takeRows(
  businessId: string,
  rows: readonly PulledVerticalRow[],
): Promise<PulledVerticalRow[]> {
  let taken: PulledVerticalRow[] = [];
  await mergeVerticalPosProjection(businessId, (current) => {
    const merged = mergeVerticalRows(businessId, current, rows);
    taken = merged.taken;
    return merged.payload;
  });
  return taken;
}

async function readSnapshot(cloud: CloudClient, businessId: string, branchId: string) {
  const rows: PulledVerticalRow[] = [];
  for (;;) {
    const last = rows.at(-1);
    const { data } = await cloud
      .rpc('business_module_vertical_projection_snapshot', {
        p_business_id: businessId,
        p_branch_id: branchId,
        ...(last && { p_after: [last.entityId, last.entityType] }),
        p_limit: ROWS_A_PAGE,
      })
      .throwOnError();
    const page = asRecord(data);
    const received = Array.isArray(page.rows) ? page.rows : [];
    rows.push(...received.map(toPulledRow));
    if (page.hasMore !== true || received.length < ROWS_A_PAGE) return rows;
  }
}

/**
 * Brings other devices' vertical records here: those that the given notices concern, or all of them. Nothing is
 * queued for upload, and a record with an unsent change of its own stays as it is.
 */
export async function pullVerticalProjectionChanges(
  businessId: string,
  branchId: string,
  changes?: readonly ModuleSyncChange[],
): Promise<{ applied: number }> {
  if (!supabase) return { applied: 0 };
  const rows = changes
    ? await readChangedRows(supabase, businessId, mutationNotices(changes))
    : await readSnapshot(supabase, businessId, branchId);
  if (rows.length === 0) return { applied: 0 };
  const taken = await takeRows(businessId, rows);
  for (const { scope, changes: stateRows } of projectVerticalRows(businessId, branchId, taken)) {
    await businessModuleStateStore.apply(scope, stateRows);
  }
  return { applied: newestRows(rows).length };
}

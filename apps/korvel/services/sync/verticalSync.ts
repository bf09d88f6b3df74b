import { businessModuleStateStore } from '@/apps/korvel/offline/sync/businessModuleStateStore';
import {
  changedAtOf,
  compareChanges,
  mergeVerticalRows,
  newestRows,
  type PulledVerticalRow,
} from '@/apps/korvel/offline/sync/mergeVerticalRows';
import { mergeVerticalPosProjection } from '@/apps/korvel/offline/sync/verticalPosCache';
import { projectVerticalRows } from '@/apps/korvel/offline/sync/verticalProjections';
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

/** Rows that a pull had to leave alone, by business; the next pull looks at them again. */
const leftAlone = new Map<string, Set<string>>();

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

/**
 * A device that was offline uploads old changes late. The rows by which the newest copy of each record is known are
 * therefore read too, without their payloads; only those that beat the changed rows are then fetched whole.
 */
async function readNewerRows(cloud: CloudClient, businessId: string, changed: readonly PulledVerticalRow[]) {
  const known = new Map(newestRows(changed).map((row) => [`${row.entityType}:${row.entityId}`, row]));
  const newer = new Map<string, PulledVerticalRow>();
  for (const slice of slices([...known.values()], ENTITIES_A_REQUEST)) {
    const oldest = Math.min(...slice.map(changedAtOf).filter(Number.isFinite));
    const { data } = await cloud
      .from(VERTICAL_MUTATIONS_TABLE)
      .select('id, entity_type, entity_local_id, client_updated_at')
      .eq('business_id', businessId)
      .in('entity_local_id', [...new Set(slice.map((row) => row.entityId))])
      .gte('client_updated_at', new Date(Number.isFinite(oldest) ? oldest : 0).toISOString())
      .order('client_updated_at', { ascending: false })
      .order('id', { ascending: false })
      .throwOnError();
    for (const row of data.map(toPulledRow)) {
      const target = `${row.entityType}:${row.entityId}`;
      const rival = known.get(target);
      if (rival && !newer.has(target) && compareChanges(row, rival) > 0) newer.set(target, row);
    }
  }
  return readRows(
    cloud,
    businessId,
    [...newer.values()].map((row) => row.id),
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
  const missing = new Set([
    ...notices.map((change) => change.entityId),
    ...(leftAlone.get(businessId) ?? []),
  ]);
  for (const row of delivered) missing.delete(row.id);
  const changed = [...delivered, ...(await readRows(cloud, businessId, [...missing]))];
  return [...changed, ...(await readNewerRows(cloud, businessId, changed))];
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
    const left = new Set(leftAlone.get(businessId));
    for (const row of rows) left.delete(row.id);
    for (const row of merged.leftAlone) left.add(row.id);
    leftAlone.set(businessId, left);
    return merged.payload;
  });
  return taken;
}

async function readSnapshot(cloud: CloudClient, businessId: string, branchId: string) {
  const rows: PulledVerticalRow[] = [];
  for (let offset = 0; ; offset += ROWS_A_PAGE) {
    const { data } = await cloud
      .rpc('business_module_vertical_projection_snapshot', {
        p_business_id: businessId,
        p_branch_id: branchId,
        p_offset: offset,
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

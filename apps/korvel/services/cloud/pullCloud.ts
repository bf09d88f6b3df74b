import { supabase } from '@/platform/cloud/supabase';
import type { JsonRecord, ModuleSyncChange, ModuleSyncOperation, ModuleSyncScope } from './pullTypes';
import { isModuleKey, isSyncDataset } from './syncModules';
import { recordModuleSyncTelemetry } from './syncTelemetry';

// The four procedures of the pull, as the engine reads them.

const PAGE_SIZE = 500;
/** Each commit writes pages all over the indexes: twice as many records in one cost little more. */
const SNAPSHOT_PAGE_SIZE = 1000;

/** How far the cloud is with a dataset, and from which version on it still knows the single changes. */
export interface DatasetHead {
  dataset: string;
  version: number;
  retainedFrom: number;
}

export interface ModuleSyncPage {
  changes: ModuleSyncChange[];
  nextCursor: number;
  hasMore: boolean;
  requiresSnapshot: boolean;
}

export interface SnapshotPage {
  changes: ModuleSyncChange[];
  nextCursor: string | null;
  hasMore: boolean;
  /** Only history is left, older than what came. */
  canWait: boolean;
}

const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const asRecord = (value: unknown): JsonRecord => (isRecord(value) ? value : {});
const listOf = (value: unknown): JsonRecord[] => (Array.isArray(value) ? value.filter(isRecord) : []);
const text = (value: unknown): string => (value == null ? '' : String(value));
const count = (value: unknown): number => Number(value ?? 0) || 0;
const OPERATIONS = new Set<string>(['INSERT', 'UPDATE', 'DELETE']);

/**
 * Estimates the size of an answer. The first entry of a long list stands for all: to write out each page once
 * more would hold up whoever sells meanwhile.
 */
const roughSize = (answer: JsonRecord) =>
  Object.values(answer).reduce<number>((size, value) => {
    const [first, count] = Array.isArray(value) ? [value[0], value.length] : [value, 1];
    return size + JSON.stringify(first ?? null).length * count;
  }, 0);

async function call(
  kind: 'token' | 'delta' | 'snapshot' | 'aggregate',
  procedure: string,
  scope: ModuleSyncScope,
  parameters: JsonRecord,
  rowsOf?: (answer: JsonRecord) => number,
): Promise<unknown> {
  if (!supabase) throw new Error('Supabase is not configured');
  const startedAt = Date.now();
  const { data } = await supabase
    .rpc(procedure, {
      p_business_id: scope.businessId,
      p_branch_id: scope.branchId,
      p_module: scope.module,
      ...parameters,
    })
    .throwOnError();
  void recordModuleSyncTelemetry({
    kind,
    module: scope.module,
    businessId: scope.businessId,
    branchId: scope.branchId,
    durationMs: Date.now() - startedAt,
    approximateBytes: roughSize(asRecord(data)),
    ...(rowsOf && { dataset: text(parameters.p_dataset), rows: rowsOf(asRecord(data)), pages: 1 }),
  });
  return data;
}

/**
 * Answers how far the cloud is with each dataset, and also which datasets the user may not read: what the
 * device has of them goes. `seen`: what they see of those that are read in part. `run`: of the cloud's
 * server, since it was last started.
 */
export async function readDatasetHeads(
  scope: ModuleSyncScope,
): Promise<{ heads: DatasetHead[]; closed: string[]; seen: Record<string, string>; run: number }> {
  const answer = asRecord(await call('token', 'business_module_sync_token', scope, {}));
  const seen = Object.fromEntries(
    Object.entries(asRecord(answer.seen)).map(([dataset, part]) => [dataset, text(part)]),
  );
  const closed = Array.isArray(answer.closed) ? answer.closed.map(text).filter(isSyncDataset) : [];
  const heads = listOf(answer.datasets)
    .map((head) => ({
      dataset: text(head.dataset),
      version: Math.max(0, count(head.version)),
      retainedFrom: Math.max(0, count(head.retainedFrom ?? head.retained_from)),
    }))
    .filter((head) => isSyncDataset(head.dataset));
  return { heads, closed, seen, run: count(answer.run) };
}

function parseChange(entry: JsonRecord): ModuleSyncChange | null {
  const module = text(entry.module ?? 'shared');
  const dataset = text(entry.dataset);
  const operation = text(entry.operation ?? 'UPDATE').toUpperCase();
  if (
    (module !== 'shared' && !isModuleKey(module)) ||
    !isSyncDataset(dataset) ||
    !OPERATIONS.has(operation)
  ) {
    return null;
  }
  const localId = text(entry.localId ?? entry.local_id);
  const parentId = text(entry.parentId ?? entry.parent_id);
  return {
    version: count(entry.version),
    module,
    dataset,
    table: text(entry.table ?? entry.table_name),
    entityId: text(entry.entityId ?? entry.entity_id),
    ...(localId && { localId }),
    ...(parentId && { parentId }),
    ...(isRecord(entry.record) && { record: entry.record }),
    ...(isRecord(entry.tombstone) && { tombstone: entry.tombstone }),
    operation: operation as ModuleSyncOperation,
    changedAt: text(entry.changedAt ?? entry.changed_at) || new Date().toISOString(),
  };
}

export async function readChangesPage(
  scope: ModuleSyncScope,
  dataset: string,
  after: number,
): Promise<ModuleSyncPage> {
  const answer = asRecord(
    await call(
      'delta',
      'business_module_pull_changes',
      scope,
      { p_dataset: dataset, p_after: after, p_limit: PAGE_SIZE },
      (page) => listOf(page.changes).length,
    ),
  );
  return {
    changes: listOf(answer.changes)
      .map(parseChange)
      .filter((change) => change !== null),
    nextCursor: count(answer.nextCursor ?? answer.next_cursor),
    hasMore: (answer.hasMore ?? answer.has_more) === true,
    requiresSnapshot: (answer.requiresSnapshot ?? answer.requires_snapshot) === true,
  };
}

export async function readSnapshotPage(
  scope: ModuleSyncScope,
  dataset: string,
  after: string,
  size = SNAPSHOT_PAGE_SIZE,
): Promise<SnapshotPage> {
  const answer = asRecord(
    await call(
      'snapshot',
      'business_module_bootstrap_snapshot',
      scope,
      { p_dataset: dataset, p_after: after, p_limit: size },
      (page) => listOf(page.records).length,
    ),
  );
  const version = count(answer.snapshotVersion);
  const changedAt = new Date().toISOString();
  return {
    changes: listOf(answer.records).flatMap(({ table, entityId, record }): ModuleSyncChange[] =>
      table && entityId && isRecord(record)
        ? [
            {
              version,
              module: scope.module,
              dataset,
              table: text(table),
              entityId: text(entityId),
              record,
              operation: 'INSERT',
              changedAt,
            },
          ]
        : [],
    ),
    nextCursor: answer.nextCursor == null ? null : text(answer.nextCursor),
    hasMore: answer.hasMore === true,
    canWait: answer.canWait === true,
  };
}

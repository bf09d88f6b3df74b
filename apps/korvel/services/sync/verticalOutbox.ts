import {
  loadVerticalPosCache,
  updateVerticalPosSyncQueue,
} from '@/apps/korvel/offline/sync/verticalPosCache';
import { mutationTarget } from '@/apps/korvel/offline/sync/verticalQueue';
import type { VerticalSyncMutation } from '@/apps/korvel/offline/sync/verticalRecords';
import { supabase } from '@/platform/supabase';
import { sendSplittingRefusals, type WriteAnswer } from './splitRefusals';

export const VERTICAL_MUTATIONS_TABLE = 'korvel_vertical_sync_mutations';

/** Kitchen devices wait for orders and tickets: they go first, together. */
const URGENT = new Set<string>(['operational_order', 'preparation_ticket']);
const URGENT_BATCH = 500;
const BATCH = 100;

/** A line too slow for a whole batch would never get it through: what failed goes up in smaller ones. */
let carriedRows = URGENT_BATCH;
const LEAST_ROWS = 25;

/** Entries that the cloud has refused by themselves. They go last and alone, so that they hold up no others. */
const refusedAlone = new Set<string>();
const RETRIED_ALONE = 10;

const toRow = (entry: VerticalSyncMutation) => ({
  business_id: entry.businessId,
  branch_local_id: entry.branchId ?? null,
  entity_type: entry.entityType,
  entity_local_id: entry.entityId,
  operation: entry.operation,
  payload: entry.payload,
  idempotency_key: entry.idempotencyKey,
  // When the change was made, not when its upload was last tried: devices settle by it which copy is the newer one.
  client_updated_at: entry.createdAt,
});

async function send(entries: readonly VerticalSyncMutation[]): Promise<WriteAnswer> {
  if (!supabase) return { error: { message: 'Supabase is not configured' }, status: 0 };
  // Two entries of one key, as older versions have queued them, would make the database refuse the whole request.
  const rows = new Map(entries.map((entry) => [entry.idempotencyKey, toRow(entry)]));
  try {
    return await supabase
      .from(VERTICAL_MUTATIONS_TABLE)
      .upsert([...rows.values()], { onConflict: 'idempotency_key' });
  } catch (error) {
    return { error: { message: error instanceof Error ? error.message : String(error) }, status: 0 };
  }
}

function inBatches<T>(items: readonly T[], size: number): T[][] {
  const batches: T[][] = [];
  for (let start = 0; start < items.length; start += size) batches.push(items.slice(start, start + size));
  return batches;
}

/** Takes uploaded entries out and marks failed ones, on the queue as it is by now. */
function settle(
  queue: readonly VerticalSyncMutation[],
  sent: ReadonlySet<string>,
  failed: ReadonlyMap<string, string>,
): VerticalSyncMutation[] {
  const newest = new Map(queue.map((entry) => [mutationTarget(entry), entry.id]));
  const now = new Date().toISOString();
  return queue.flatMap((entry) => {
    if (!sent.has(entry.id)) return [entry];
    const lastError = failed.get(entry.id);
    // A newer change of the same record carries all that this one would have told.
    if (lastError === undefined || newest.get(mutationTarget(entry)) !== entry.id) return [];
    return [{ ...entry, status: 'failed', attempts: entry.attempts + 1, lastError, updatedAt: now }];
  });
}

/** Uploads everything that waits in the business's queue. Upload errors are counted, and kept with their entries. */
export async function pushVerticalQueue(businessId: string): Promise<{ synced: number; failed: number }> {
  const { syncQueue } = await loadVerticalPosCache(businessId);
  if (!supabase || syncQueue.length === 0) return { synced: 0, failed: syncQueue.length };

  const newestFirst = [...syncQueue].sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
  const willing = newestFirst.filter((entry) => !refusedAlone.has(entry.id));
  const alone = newestFirst.filter((entry) => refusedAlone.has(entry.id)).reverse();
  const batches = [
    ...inBatches(
      willing.filter((entry) => URGENT.has(entry.entityType)),
      carriedRows,
    ),
    ...inBatches(
      willing.filter((entry) => !URGENT.has(entry.entityType)),
      Math.min(BATCH, carriedRows),
    ),
    ...inBatches(alone.slice(0, RETRIED_ALONE), 1),
  ];

  const sent = new Set<string>();
  const failed = new Map<string, string>();
  for (const batch of batches) {
    const outcome = await sendSplittingRefusals(batch, send);
    for (const entry of batch) {
      sent.add(entry.id);
      const message = outcome.failed.get(entry);
      if (message !== undefined) failed.set(entry.id, message);
      if (outcome.refused.has(entry)) refusedAlone.add(entry.id);
      else refusedAlone.delete(entry.id);
    }
    if (outcome.isCutOff) {
      carriedRows = Math.max(LEAST_ROWS, Math.ceil(batch.length / 2));
      break;
    }
    if (batch.length >= carriedRows) carriedRows = Math.min(URGENT_BATCH, carriedRows * 2);
  }
  await updateVerticalPosSyncQueue(businessId, (queue) => settle(queue, sent, failed));
  return { synced: sent.size - failed.size, failed: syncQueue.length - sent.size + failed.size };
}

export async function countVerticalQueue(businessId: string): Promise<number> {
  return (await loadVerticalPosCache(businessId)).syncQueue.length;
}

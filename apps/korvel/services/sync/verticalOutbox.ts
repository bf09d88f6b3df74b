/*
 * Sends a business's queued vertical changes to the cloud table in batches and reports how many
 * went. A push loads the queue, reduces it to the newest changes, turns each entry into a row and
 * upserts it; results are written back to the stored queue. Each business has one uploader, kept
 * between calls, which also holds the reset epochs read at its last load.
 */
import type { BranchEpochs } from '@/apps/korvel/offline/store/recordKinds';
import { createListUploader } from '@/apps/korvel/offline/store/uploader';
import { refusalOf } from '@/apps/korvel/offline/store/uploadFailures';
import {
  loadVerticalPosCache,
  mergeVerticalPosProjection,
  updateVerticalPosSyncQueue,
} from '@/apps/korvel/offline/sync/verticalPosCache';
import { newestChanges } from '@/apps/korvel/offline/sync/verticalQueue';
import type { VerticalSyncMutation } from '@/apps/korvel/offline/sync/verticalRecords';
import { supabase } from '@/platform/supabase';
import { epochsOf } from './branchEpochs';
import { mayUpload } from './mayUpload';

export const VERTICAL_MUTATIONS_TABLE = 'korvel_vertical_sync_mutations';

const toRow = (entry: VerticalSyncMutation, epochs: BranchEpochs) => ({
  business_id: entry.businessId,
  branch_local_id: entry.branchId ?? null,
  entity_type: entry.entityType,
  entity_local_id: entry.entityId,
  operation: entry.operation,
  payload: entry.payload,
  base: entry.base ?? null,
  reset_epoch: epochs[entry.branchId ?? ''] ?? null,
  idempotency_key: entry.idempotencyKey,
  // When the change was made, not when its upload was last tried: devices settle by it which copy is the newer one.
  client_updated_at: entry.createdAt,
});

/**
 * Rows that share an idempotency key overwrite each other, so sending an entry again after a lost
 * answer adds no second row. A refusal is thrown for the uploader to handle.
 */
async function upload(entries: readonly VerticalSyncMutation[], epochs: BranchEpochs): Promise<undefined> {
  if (!supabase) return;
  const { error, status } = await supabase.from(VERTICAL_MUTATIONS_TABLE).upsert(
    entries.map((entry) => toRow(entry, epochs)),
    { onConflict: 'idempotency_key' },
  );
  if (error) throw refusalOf(error, status);
}

const queueOf = async (businessId: string) => (await loadVerticalPosCache(businessId)).syncQueue;

const branchesOf = (queue: readonly VerticalSyncMutation[]) => queue.map(({ branchId }) => branchId);

function createPush(businessId: string) {
  // Set by load and read by upload. Before the first load it is empty, and rows would go up with a
  // null reset_epoch.
  let epochs: BranchEpochs = {};
  return createListUploader<VerticalSyncMutation>(
    {
      name: `korvel.vertical-pos:${businessId}`,
      async load() {
        epochs = await epochsOf(businessId, branchesOf(await queueOf(businessId)));
        const stored = await mergeVerticalPosProjection(businessId, (current) => current);
        return newestChanges(stored.syncQueue);
      },
      // The change is applied to the reduced queue, so entries that a newer one has replaced leave
      // the store here too.
      update: (change) =>
        updateVerticalPosSyncQueue(businessId, (queue) => [...change(newestChanges(queue))]),
    },
    {
      isReady: async () => mayUpload(businessId, branchesOf(await queueOf(businessId))),
      upload: (entries) => upload(entries, epochs),
      groupOf: () => '',
      // Puts the entry with the latest updatedAt first.
      compare: (a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt),
      failureMarks: () => ({ status: 'failed', updatedAt: new Date().toISOString() }),
      failureText: 'The cloud did not take it.',
      batchSize: 100,
      // Then the other outboxes get their turn.
      batchesPerFlush: 10,
    },
  );
}

/**
 * Kept per business so that later calls use the same uploader and not a second one on the same
 * queue.
 */
const pushes = new Map<string, () => Promise<void>>();

/** Uploads what waits in the business's queue. Upload errors are counted, and kept with their entries. */
export async function pushVerticalQueue(businessId: string): Promise<{ synced: number; failed: number }> {
  const before = await queueOf(businessId);
  if (!supabase || before.length === 0) return { synced: 0, failed: before.length };
  const push = pushes.get(businessId) ?? createPush(businessId);
  pushes.set(businessId, push);
  await push();
  // Read again after the push. An entry counts as synced once its id has left the queue, so one
  // replaced by a newer change counts too; entries still pending count as neither.
  const left = new Map((await queueOf(businessId)).map((entry) => [entry.id, entry]));
  return {
    synced: before.filter((entry) => !left.has(entry.id)).length,
    failed: [...left.values()].filter((entry) => entry.status === 'failed').length,
  };
}

export const countVerticalQueue = async (businessId: string): Promise<number> =>
  (await queueOf(businessId)).length;

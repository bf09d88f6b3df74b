/*
 * Holds new branch names in an outbox until the cloud can take them. Queueing keeps one entry for
 * a branch, and a flush sends the entries one after another. Each upload first reads the cloud's
 * row, then writes, skips or throws, depending on whether somebody else has named the branch
 * since.
 */
import { createOutbox, type OutboxEntry } from '@/apps/korvel/offline/store/outbox';
import { keepWaiting } from '@/apps/korvel/offline/store/waitingRows';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { openCloud } from '@/platform/cloud/openCloud';
import { readStoredAuthUserId } from '@/platform/cloud/storedAuthSession';

export interface BranchRename {
  businessId: string;
  branchId: string;
  branchName: string;
  updatedAt: string;
  /** The name that was given up: while the cloud still has it, nobody else has renamed the branch. */
  previousName?: string;
}

type QueuedRename = BranchRename & OutboxEntry & { branchId: string };

async function upload(rename: QueuedRename): Promise<void> {
  const cloud = await openCloud();
  if (!cloud) return;
  const { data: row, error } = await cloud
    .from('korvel_branches')
    .select('branch_name, updated_at')
    .eq('business_id', rename.businessId)
    .eq('id', rename.branchId)
    .maybeSingle<{ branch_name: string; updated_at: string }>();
  if (error) throw error;
  // A business that was set up without a network may not have reached the cloud yet.
  if (!row) throw new Error('The cloud does not know this branch yet.');

  const rowTime = Date.parse(row.updated_at) || 0;
  // A newer row alone does not prove another rename, since other changes move its time too. Only a
  // name that is neither the one given up nor the new one makes this rename give way.
  const isOlder = rowTime > Date.parse(rename.updatedAt);
  const renamedElsewhere = isOlder && row.branch_name !== rename.previousName;
  if (renamedElsewhere || row.branch_name === rename.branchName) return;
  // The row's time must not go backwards. A rename of 09:00 over a row of 09:20 is written as
  // 09:20:00.001.
  const updatedAt = isOlder ? new Date(rowTime + 1).toISOString() : rename.updatedAt;
  // The condition on updated_at makes the write fail to match if the row changed after it was
  // read. No row comes back then, and the error below reports it.
  const { data: written, error: refusal } = await cloud
    .from('korvel_branches')
    .update({ branch_name: rename.branchName, updated_at: updatedAt })
    .eq('business_id', rename.businessId)
    .eq('id', rename.branchId)
    .eq('updated_at', row.updated_at)
    .select('id');
  if (refusal) throw refusal;
  if (written.length === 0) throw new Error('The branch was changed at the same moment.');
}

const renames = createOutbox<QueuedRename>({
  key: 'korvel.branches.rename.outbox.v1',
  isReady: async () => Boolean(await readStoredAuthUserId()),
  // The id of a business that lives on this device alone is no cloud id, so the cloud has no row
  // for its renames.
  isBlocked: (rename) => !isCloudUuid(rename.businessId),
  groupOf: (rename) => rename.id,
  upload: async (batch) => {
    for (const rename of batch) await upload(rename);
  },
  failureText: 'The new branch name has not reached the cloud.',
});

keepWaiting(renames.key);

export async function queueBranchRename(rename: BranchRename): Promise<void> {
  const id = `${rename.businessId}:${rename.branchId}`;
  const waiting = (await renames.entries()).find((other) => other.id === id);
  // The first name given up is kept over several renames. After North, Noth and North Hub it is
  // still North, which is what the cloud holds; Noth would look like a rename by somebody else.
  const previousName = waiting ? waiting.previousName : rename.previousName;
  await renames.enqueue([{ ...rename, id, previousName }]);
}

export const flushPendingBranchRenames = (): Promise<void> => renames.flush();

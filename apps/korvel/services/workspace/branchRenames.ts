import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { supabase } from '@/platform/supabase';

export interface BranchRename {
  businessId: string;
  branchId: string;
  branchName: string;
  updatedAt: string;
  /** The name that was given up: while the cloud still has it, nobody else has renamed the branch. */
  previousName?: string;
}

const waiting = createJsonStore<BranchRename[]>({
  key: 'korvel.branches.rename.outbox.v1',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

const isOfSameBranch = (a: BranchRename, b: BranchRename): boolean =>
  a.businessId === b.businessId && a.branchId === b.branchId;

export async function queueBranchRename(rename: BranchRename): Promise<void> {
  await waiting.update((renames) => {
    const earlier = renames.find((other) => isOfSameBranch(other, rename));
    const previousName = earlier ? earlier.previousName : rename.previousName;
    return [...renames.filter((other) => other !== earlier), { ...rename, previousName }];
  });
}

/** True once there is nothing left to tell the cloud. */
async function push(rename: BranchRename): Promise<boolean> {
  if (!supabase) return false;
  const { data: row, error } = await supabase
    .from('korvel_branches')
    .select('branch_name, updated_at')
    .eq('business_id', rename.businessId)
    .eq('id', rename.branchId)
    .maybeSingle<{ branch_name: string; updated_at: string }>();
  // A business set up without a network may not have reached the cloud yet.
  if (error || !row) return false;

  const rowTime = Date.parse(row.updated_at) || 0;
  const isNewer = rowTime > Date.parse(rename.updatedAt);
  if (row.branch_name === rename.branchName || (isNewer && row.branch_name !== rename.previousName))
    return true;
  const at = isNewer ? new Date(rowTime + 1).toISOString() : rename.updatedAt;
  const { data: written, error: refused } = await supabase
    .from('korvel_branches')
    .update({ branch_name: rename.branchName, updated_at: at })
    .eq('business_id', rename.businessId)
    .eq('id', rename.branchId)
    .eq('updated_at', row.updated_at)
    .select('id');
  return !refused && written.length > 0;
}

export async function flushPendingBranchRenames(businessId: string): Promise<void> {
  if (!supabase || !isCloudUuid(businessId)) return;
  for (const rename of await waiting.load()) {
    if (rename.businessId !== businessId || !(await push(rename).catch(() => false))) continue;
    await waiting.update((renames) =>
      renames.filter((other) => !(isOfSameBranch(other, rename) && other.updatedAt === rename.updatedAt)),
    );
  }
}

/*
 * Answers which branches a business has and where its stock can go, from the device's copies and
 * from the cloud. A refresh sends waiting renames, reads the rows and the activity, and merges
 * them into the stored list. Changes to either list pass through two helpers: a change of branches
 * carries its names over to the transfer list, and a change of transfers tells the listeners. A
 * business without a cloud id, or an app without a configured cloud, works from the device alone.
 */
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { noteClosedBranches } from '@/apps/korvel/offline/workspace/closedBranches';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';
import {
  activeBranches,
  type BranchActivity,
  type BranchRow,
  branchListFromCloud,
  DEFAULT_BRANCH,
  renamed,
  transferListFromCloud,
  withNamesOf,
} from './branchDirectory';
import { flushPendingBranchRenames, queueBranchRename } from './branchRenames';
import { renameOwnerBusinessBranch } from './ownerBusinesses';
import { branchLists, transferLists } from './workspaceStores';

const LOOKUP_MS = 8000;
const LOOKUP_TIMED_OUT = 'Branch lookup timed out.';

const cachedBranches = (businessId: string) => branchLists.of(businessId).load();
const cachedTransfers = (businessId: string) => transferLists.of(businessId).load();

/**
 * Listeners by business. They hear about each change of the transfer list made through
 * changeTransfers, with closed branches still in it.
 */
const transferListeners = new Map<string, Set<(branches: BranchRecord[]) => void>>();

async function changeTransfers(
  businessId: string,
  change: (transfers: BranchRecord[] | null) => BranchRecord[] | null,
): Promise<BranchRecord[]> {
  const transfers = (await transferLists.of(businessId).update(change)) ?? [];
  // Goes through a copy, so a listener may subscribe or unsubscribe while it is being called.
  for (const listener of [...(transferListeners.get(businessId) ?? [])]) listener(transfers);
  return transfers;
}

/** The list is a copy for this device: one that cannot be kept is still the right answer now. */
async function changeBranches(
  businessId: string,
  change: (cached: BranchRecord[]) => BranchRecord[],
): Promise<BranchRecord[]> {
  // Kept outside the store's update so that the result survives a failed save. If the update
  // failed before running the change at all, the change is applied to an empty list below.
  let changed: BranchRecord[] | undefined;
  const keep = (cached: BranchRecord[] | null) => {
    changed = change(cached ?? []);
    return changed;
  };
  await branchLists
    .of(businessId)
    .update(keep)
    .catch(() => {});
  const branches = changed ?? change([]);
  // Carries names over only when a transfer list is already in memory. Otherwise this would store
  // an empty one, which listTransferBranches would then prefer to the branch list.
  if (transferLists.of(businessId).peek()) {
    await changeTransfers(businessId, (transfers) => withNamesOf(branches, transfers ?? []));
  }
  return branches;
}

const isCloudBusiness = (businessId: string): boolean => isSupabaseConfigured && isCloudUuid(businessId);

async function readBranchRows(businessId: string): Promise<BranchRow[]> {
  // Without a network the client would try for seconds, while somebody waits for the list that is here.
  if (!(await isDeviceOnline())) throw new Error('Could not load branches.');
  const cloud = await openCloud();
  // No client gives the same answer as no rows, and refreshBranches then keeps the device's list.
  if (!cloud) return [];
  const { data, error } = await cloud
    .from('korvel_branches')
    .select('id, branch_name, is_primary, status, business_vertical, updated_at')
    .eq('business_id', businessId)
    .order('is_primary', { ascending: false })
    .order('created_at', { ascending: true });
  if (error) throw new Error('Could not load branches.');
  return data;
}

async function readActivity(businessId: string): Promise<BranchActivity> {
  const cloud = await openCloud();
  if (!cloud) return { users: [], sessions: [] };
  const users = cloud
    .from('korvel_users')
    .select('id, branch_id')
    .eq('business_id', businessId)
    .eq('status', 'active');
  const sessions = cloud
    .from('korvel_tills')
    .select('branch_id, last_active_at:last_used_at')
    .eq('business_id', businessId);
  // Activity is an extra: each read may fail or run out of time on its own without losing the
  // list. A missing answer counts as no rows, so a branch then shows 0 users or the time of its
  // own row.
  const [userRows, sessionRows] = await Promise.all([
    withinTime(users, LOOKUP_MS, LOOKUP_TIMED_OUT).catch(() => null),
    withinTime(sessions, LOOKUP_MS, LOOKUP_TIMED_OUT).catch(() => null),
  ]);
  return { users: userRows?.data ?? [], sessions: sessionRows?.data ?? [] };
}

async function refreshBranches(businessId: string): Promise<BranchRecord[]> {
  // Waiting names go first, so the rows read next already carry them. A failure or a slow upload
  // must not hold up the list, and a name still waiting wins by its time in the merge.
  await withinTime(flushPendingBranchRenames(), LOOKUP_MS, LOOKUP_TIMED_OUT).catch(() => {});
  const rows = await withinTime(readBranchRows(businessId), LOOKUP_MS, LOOKUP_TIMED_OUT);
  // No row at all: this business has not reached the cloud, or this account does not see it there.
  if (rows.length === 0) return (await cachedBranches(businessId)) ?? [];
  // Gathers the ids of all rows that are not active. This has to happen here, since the merge
  // below drops those rows.
  await noteClosedBranches(
    businessId,
    rows.flatMap(({ id, status }) => (status === 'active' ? [] : id)),
  ).catch(() => undefined);
  const activity = await readActivity(businessId);
  // The merge runs inside the store's update, on the list as it is then, so a rename made during
  // the reads above is not overwritten by an older copy.
  return changeBranches(businessId, (cached) => branchListFromCloud(rows, activity, cached));
}

/**
 * Refreshes under way by business, shared by callers that ask at the same time.
 */
const transferRefreshes = new Map<string, Promise<BranchRecord[]>>();

async function loadTransfers(businessId: string): Promise<BranchRecord[]> {
  const cloud = isCloudBusiness(businessId) ? await openCloud() : null;
  if (!cloud) {
    // Without a cloud the transfer list comes first, then the branch list, then an empty one.
    return (await cachedTransfers(businessId)) ?? (await cachedBranches(businessId)) ?? [];
  }
  const lookup = cloud.rpc('korvel_inventory_transfer_branch_directory', { p_business_id: businessId });
  const { data, error } = await withinTime(lookup, LOOKUP_MS, LOOKUP_TIMED_OUT);
  if (error) throw new Error('Could not refresh transfer destinations.');
  const rows: BranchRow[] = data ?? [];
  const branches = (await cachedBranches(businessId)) ?? [];
  // Until a transfer list exists, the branch list supplies the names and other local fields for
  // the first merge.
  return changeTransfers(businessId, (transfers) =>
    transferListFromCloud(rows, branches, transfers ?? branches),
  );
}

/** The branches of a business, as far as this device knows them and the cloud can tell. */
export const branchService = {
  async listBranches(businessId: string): Promise<BranchRecord[]> {
    const cached = await cachedBranches(businessId);
    // A business that has no list yet still gets one branch to work in. A list that is there but
    // has no active branch gives an empty answer.
    if (!isCloudBusiness(businessId)) return cached ? activeBranches(cached) : [DEFAULT_BRANCH];
    try {
      return activeBranches(await refreshBranches(businessId));
    } catch (error) {
      // Any failure of the refresh falls back to the list read before it started. Only a device
      // that has never seen the branches passes the error on.
      if (cached) return activeBranches(cached);
      throw error;
    }
  },

  /** Lists all branches, closed ones too: what they sold stays sold. Only the cloud knows them. */
  async listBranchesEver(
    businessId: string,
  ): Promise<ReadonlyArray<Pick<BranchRecord, 'id' | 'branchName'>>> {
    if (!isCloudBusiness(businessId)) return branchService.listBranches(businessId);
    // There is no fallback here: the device's list lacks closed branches, so offline this rejects
    // instead of giving a list with gaps.
    const rows = await withinTime(readBranchRows(businessId), LOOKUP_MS, LOOKUP_TIMED_OUT);
    return rows.map(({ id, branch_name: branchName }) => ({ id, branchName }));
  },

  /** Works at once; the cloud hears of it as soon as it can be reached. */
  async renameBranch(businessId: string, branchId: string, name: string): Promise<BranchRecord> {
    const branchName = name.trim();
    if (!branchName) throw new Error('Branch name is required.');
    const updatedAt = new Date().toISOString();
    // Read before the change below, which would replace the old name. Without the old name, a
    // newer row in the cloud would count as renamed by somebody else.
    const before = (await cachedBranches(businessId))?.find((branch) => branch.id === branchId);
    const rename = { businessId, branchId, branchName, updatedAt, previousName: before?.branchName };
    // The same time goes into the list and the queue, so the merge and the upload judge the rename
    // alike. A failure to queue rejects; one to rename the owner's copy does not.
    const [branches] = await Promise.all([
      changeBranches(businessId, (cached) => renamed(cached, branchId, branchName, updatedAt)),
      queueBranchRename(rename),
      renameOwnerBusinessBranch(rename).catch(() => {}),
    ]);
    const [renamedBranch = { ...DEFAULT_BRANCH, id: branchId, branchName }] = branches.filter(
      (branch) => branch.id === branchId,
    );
    return renamedBranch;
  },

  /** Brings the names of branches back to a cloud that was restored from an older copy; what was renamed there since stays. */
  async bringBackNames(businessId: string): Promise<void> {
    for (const { id, branchName, nameUpdatedAt } of (await cachedBranches(businessId)) ?? []) {
      if (nameUpdatedAt) {
        // The original time is sent, not the present one, so a name given in the cloud later wins.
        // With no previous name passed, a newer row with a different name makes the upload give
        // way, unless a waiting entry supplies one.
        await queueBranchRename({ businessId, branchId: id, branchName, updatedAt: nameUpdatedAt });
      }
    }
  },

  /** Only this device forgets the branch. */
  async archiveCachedBranch(businessId: string, branchId: string): Promise<BranchRecord[]> {
    const without = (branches: BranchRecord[]) => branches.filter((branch) => branch.id !== branchId);
    // Read before the removal, as the starting point for a transfer list that does not exist yet.
    const before = (await cachedBranches(businessId)) ?? [];
    const [remaining] = await Promise.all([
      changeBranches(businessId, without),
      changeTransfers(businessId, (transfers) => without(transfers ?? before)),
    ]);
    return remaining;
  },

  async getCachedBranches(businessId: string): Promise<BranchRecord[]> {
    return (await cachedBranches(businessId)) ?? [];
  },

  /** Answers what was read before: undefined until then. */
  peekCachedBranches(businessId: string): BranchRecord[] | undefined {
    return branchLists.of(businessId).peek() ?? undefined;
  },

  async seedCachedBranches(businessId: string, branches: readonly BranchRecord[]): Promise<void> {
    // Replaces the whole list. An empty one is ignored, so it cannot wipe out what the device
    // knows.
    if (businessId && branches.length > 0) await changeBranches(businessId, () => [...branches]);
  },

  /** Lists where stock can be sent, from this device when it knows, with a refresh behind the answer. */
  async listTransferBranches(businessId: string): Promise<BranchRecord[]> {
    const local = (await cachedTransfers(businessId)) ?? (await cachedBranches(businessId));
    const refresh = branchService.refreshTransferBranches(businessId);
    // With nothing to show, the caller waits for the refresh and gets its error if it fails.
    if (!local?.length) return activeBranches(await refresh);
    // Nobody awaits the refresh in this case, so its failure has to be caught here or it would be
    // an unhandled rejection. New results reach the screen through the subscription.
    refresh.catch(() => {});
    return activeBranches(local);
  },

  refreshTransferBranches(businessId: string): Promise<BranchRecord[]> {
    const running = transferRefreshes.get(businessId);
    if (running) return running;
    // The entry goes whether the refresh succeeds or fails, so the next call starts a new one
    // instead of getting an old result or error.
    const refresh = loadTransfers(businessId).finally(() => transferRefreshes.delete(businessId));
    transferRefreshes.set(businessId, refresh);
    return refresh;
  },

  subscribeTransferBranches(businessId: string, listener: (branches: BranchRecord[]) => void): () => void {
    const listeners = transferListeners.get(businessId) ?? new Set();
    transferListeners.set(businessId, listeners.add(listener));
    return () => {
      listeners.delete(listener);
      // The comparison matters when the function is called twice: by then a new subscriber may
      // have a set of its own under this business, which must stay.
      if (listeners.size === 0 && transferListeners.get(businessId) === listeners) {
        transferListeners.delete(businessId);
      }
    };
  },
};

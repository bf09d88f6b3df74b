import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { branchResetEpochKey } from '@/apps/korvel/offline/sync/branchEpochs';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { isCloudKorvelSession } from '@/apps/korvel/services/cloud/cloudSession';
import { supabase } from '@/platform/cloud/supabase';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { keepWhatGoes, type ResetElsewhere } from './goneWithReset';
import { localOperationalResetService } from './localOperationalResetService';
import { followBeforeUpload } from './restoredCloud';

const CHECK_EVERY_MS = 10_000;

const keyOf = ({ businessId, branchId }: BranchScope) => branchResetEpochKey(businessId, branchId);
const checks = new Map<string, { at: number; isCurrent: Promise<boolean> }>();

/** Resets in the cloud that this device has yet to follow. */
const due = new Map<string, ResetElsewhere>();

/** A stored value that is no number never compares smaller. */
const isBehind = async (key: string, epoch: number) =>
  epoch > Number((await keyValueStore.getItem(key)) ?? 0);

async function askCloud({ businessId, branchId }: BranchScope): Promise<boolean> {
  if (!supabase || !isCloudWorkspaceScope(businessId, branchId)) return true;
  const { data } = await supabase
    .rpc('korvel_get_branch_reset_epoch', { p_business_id: businessId, p_branch_id: branchId })
    .throwOnError();
  if (data?.run) await followBeforeUpload({ businessId, branchId }, Number(data.run));
  const key = keyOf({ businessId, branchId });
  const epoch = Number(data?.resetEpoch ?? 0);
  if (!(await isBehind(key, epoch))) return true;
  due.set(key, { businessId, branchId, epoch });
  return false;
}

/**
 * False while this device still holds what the branch had before another device reset it: nothing of it may go up any
 * more. Rejects when the cloud does not answer, and then asks again the next time.
 */
export function isBranchCurrent(branch: BranchScope): Promise<boolean> {
  const key = keyOf(branch);
  const now = Date.now();
  const last = checks.get(key);
  // A clock that was set back must not keep the check away.
  if (last && now >= last.at && now - last.at < CHECK_EVERY_MS) return last.isCurrent;
  const isCurrent = askCloud(branch);
  checks.set(key, { at: now, isCurrent });
  isCurrent.catch(() => checks.delete(key));
  return isCurrent;
}

/**
 * Forgets the checks at a moment in which a reset may just have happened: the next one asks the cloud,
 * however new the last one is.
 */
export const forgetResetChecks = (): void => checks.clear();

/** Empties this device's copy of a branch, unless another tab has: records may have been made since. */
export async function followReset(reset: ResetElsewhere): Promise<void> {
  const { businessId, branchId, epoch } = reset;
  const key = keyOf(reset);
  await keyValueStore.withLock(key, async () => {
    if (!(await isBehind(key, epoch))) return;
    await localOperationalResetService.purge(businessId, branchId, epoch, () => keepWhatGoes(reset));
  });
}

/** Empties this device's copy of every branch that another device has reset since. */
export async function reconcileResetEpoch(session: KorvelSession): Promise<void> {
  if (!supabase || !isCloudKorvelSession(session)) return;
  await isBranchCurrent(session);
  for (const [key, reset] of due) {
    await followReset(reset);
    due.delete(key);
    checks.delete(key);
  }
}

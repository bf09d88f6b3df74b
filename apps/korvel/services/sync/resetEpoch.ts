import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { keyValueStore } from '@/platform/keyValueStore';
import { supabase } from '@/platform/supabase';
import { isCloudKorvelSession } from './cloudSession';
import { branchResetEpochKey, localOperationalResetService } from './localOperationalResetService';

const CHECK_EVERY_MS = 10_000;
const lastCheck = new Map<string, number>();

/** Empties this device's copy of the branch when another device has reset it since. */
export async function reconcileResetEpoch(session: KorvelSession): Promise<void> {
  if (!supabase || !isCloudKorvelSession(session)) return;
  const { businessId, branchId } = session;
  const scope = `${businessId}:${branchId}`;
  const now = Date.now();
  const checkedAt = lastCheck.get(scope);
  // A clock that was set back must not keep the check away.
  if (checkedAt !== undefined && now >= checkedAt && now - checkedAt < CHECK_EVERY_MS) return;
  lastCheck.set(scope, now);
  const { data } = await supabase
    .rpc('korvel_get_branch_reset_epoch', { p_business_id: businessId, p_branch_id: branchId })
    .throwOnError();
  const cloudEpoch = Number(data?.resetEpoch ?? 0);
  const localEpoch = Number((await keyValueStore.getItem(branchResetEpochKey(businessId, branchId))) ?? 0);
  if (cloudEpoch > localEpoch) await localOperationalResetService.purge(businessId, branchId, cloudEpoch);
}

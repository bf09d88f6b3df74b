import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { typedPinOf } from '@/apps/korvel/services/pins/sharedPin';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';
import { hasVoidPin, verifyVoidPin } from './voidPinService';

const LONGEST_MS = 15_000;
const NEEDS_CLOUD =
  'Connect to the internet first: the cloud has to agree before anything is deleted for good.';

/** The cloud's reasons to refuse the Owner PIN that goes with a reset. */
export const RESET_REFUSALS: Readonly<Record<'wrong' | 'locked' | 'unknown', string>> = {
  wrong: 'Incorrect Owner PIN. Reset cancelled.',
  locked: 'Too many wrong PINs. Try again later.',
  unknown: 'The cloud does not know this Owner PIN yet. Wait until your updates are sent, then try again.',
};

/** Asks for the Owner PIN, where the branch has one. The cloud is asked with what was typed here. */
export async function requireOwnerPin(scope: BranchScope, ownerPin: string): Promise<void> {
  if ((await hasVoidPin(scope)) && !(await verifyVoidPin(ownerPin, scope)).authorized) {
    throw new UserActionError(RESET_REFUSALS.wrong);
  }
}

/** A device that somebody has tampered with would believe any PIN. A business that never left its device has no cloud to ask. */
export async function askCloudForGoodsReset({ businessId, branchId }: BranchScope): Promise<void> {
  if (!isSupabaseConfigured || !isCloudWorkspaceScope(businessId, branchId)) return;
  const cloud = await openCloud().catch(() => null);
  if (!cloud) throw new UserActionError(NEEDS_CLOUD);
  const typed = typedPinOf(branchId);
  const asked = cloud.rpc('korvel_allow_goods_reset', {
    p_branch_id: branchId,
    p_pin_salt: typed?.salt,
    p_pin_hash: typed?.hash,
  });
  const { data, error } = await withinTime(asked, LONGEST_MS, NEEDS_CLOUD);
  if (error) throw new UserActionError(error.code ? error.message : NEEDS_CLOUD);
  if (data !== 'right') throw new UserActionError(RESET_REFUSALS[data as 'wrong'] ?? NEEDS_CLOUD);
}

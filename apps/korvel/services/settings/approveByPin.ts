import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { typedPinOf } from '@/apps/korvel/services/pins/sharedPin';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';

/** A PIN is asked for right before the deed that it allows. */
const GOES_WITH_MS = 60_000;
const LONGEST_MS = 5000;
const typedAt = new Map<string, number>();

export const notePinOfBranch = (branchId: string): unknown => typedAt.set(branchId, Date.now());

/**
 * The cloud believes no device that the owner has allowed something: the PIN that was just typed for it goes there too. Without a
 * network, or without a PIN, the owner looks at it later.
 */
export async function approveByPin(
  { branchId }: Pick<BranchScope, 'branchId'>,
  about: string,
): Promise<void> {
  const isFresh = Date.now() - (typedAt.get(branchId) ?? 0) < GOES_WITH_MS;
  const pin = isFresh && typedPinOf(branchId);
  typedAt.delete(branchId);
  if (!pin) return;
  const asked = { p_branch_id: branchId, p_about: about, p_pin_salt: pin.salt, p_pin_hash: pin.hash };
  const ask = async () => (await openCloud())?.rpc('korvel_approve', asked);
  await withinTime(ask(), LONGEST_MS, 'late').catch(() => undefined);
}

import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OwnerBusinessRecord } from '@/apps/korvel/offline/workspace/types';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { forgetWrongTries } from '@/apps/korvel/services/pins/pinLock';
import {
  listPasswordlessWorkspaces,
  returnToPasswordlessWorkspace,
} from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { recordLogin } from '@/apps/korvel/services/session/login/loginAttempt';
import { listQuickPinStaff, QuickPinError } from '@/apps/korvel/services/session/login/quickPinLogin';
import { isRecoveryCode, isRightRecoveryCode } from '@/apps/korvel/services/session/login/recoveryCode';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { branchService } from '@/apps/korvel/services/workspace/branchService';

/** Who gets in on this device without an e-mail. */
export async function findDeviceAccess(): Promise<{ staff: Employee[]; businesses: OwnerBusinessRecord[] }> {
  const [staff, businesses] = await Promise.all([
    listQuickPinStaff().catch(() => []),
    listPasswordlessWorkspaces().catch(() => []),
  ]);
  return { staff, businesses };
}

const placeOf = ({ businessId, defaultBranchId: branchId }: OwnerBusinessRecord) => ({
  businessId,
  branchId,
});

/** The branches with an Owner PIN. Each has its own, and staff may have stood in any of them. */
async function guardedBranches(business: OwnerBusinessRecord): Promise<BranchScope[]> {
  const { businessId, defaultBranchId } = business;
  const known = await branchService.getCachedBranches(businessId);
  const places = [...new Set([defaultBranchId, ...known.map(({ id }) => id)])].map((branchId) => ({
    businessId,
    branchId,
  }));
  const guarded = await Promise.all(places.map((place) => hasVoidPin(place)));
  return places.filter((_, index) => guarded[index]);
}

/** Staff who log out must not come back as the owner: where any branch has an Owner PIN, one is asked for. */
export const ownerPinOf = async (business: OwnerBusinessRecord): Promise<boolean> =>
  (await guardedBranches(business)).length > 0;

async function isAnyOwnerPin(places: readonly BranchScope[], pin: string): Promise<boolean> {
  const answers = await Promise.allSettled(places.map((place) => verifyVoidPin(pin, place)));
  if (answers.some((answer) => answer.status === 'fulfilled' && answer.value.authorized)) {
    // In the other branches it was no guess.
    await Promise.all(places.map(({ branchId }) => forgetWrongTries(`pin:${branchId}`)));
    return true;
  }
  const unknown = answers.find((answer) => answer.status === 'rejected');
  if (unknown) throw unknown.reason;
  return false;
}

/** Opens a business that was set up here without an e-mail. Answers the route to show. */
export async function openOwnBusiness(business: OwnerBusinessRecord, pin = ''): Promise<string> {
  const place = placeOf(business);
  const guarded = await guardedBranches(business);
  if (guarded.length > 0) {
    const isTheirs = isRecoveryCode(pin)
      ? await isRightRecoveryCode(place.businessId, pin)
      : await isAnyOwnerPin(guarded, pin);
    if (!isTheirs) {
      const message = `Wrong Owner PIN for ${business.businessName}.`;
      await loginActivityService
        .record({ ...place, role: 'owner', status: 'failed', message })
        .catch(() => undefined);
      throw new QuickPinError('That is not the Owner PIN.');
    }
  }
  const session = await returnToPasswordlessWorkspace(business);
  await cashierViewModeService.exitForOwner();
  await recordLogin(session, `${business.businessName} opened again on this device.`);
  return '/korvel/dashboard';
}

import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { OwnerBusinessRecord } from '@/apps/korvel/offline/workspace/types';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import {
  listPasswordlessWorkspaces,
  returnToPasswordlessWorkspace,
} from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { recordLogin } from '@/apps/korvel/services/session/login/loginAttempt';
import { listQuickPinStaff, QuickPinError } from '@/apps/korvel/services/session/login/quickPinLogin';
import { isRecoveryCode, isRightRecoveryCode } from '@/apps/korvel/services/session/login/recoveryCode';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';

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

/** Staff who log out must not come back as the owner: where there is an Owner PIN, it is asked for. */
export const ownerPinOf = (business: OwnerBusinessRecord): Promise<boolean> => hasVoidPin(placeOf(business));

/** Opens a business that was set up here without an e-mail. Answers the route to show. */
export async function openOwnBusiness(business: OwnerBusinessRecord, pin = ''): Promise<string> {
  const place = placeOf(business);
  if (await ownerPinOf(business)) {
    const isTheirs = isRecoveryCode(pin)
      ? await isRightRecoveryCode(place.businessId, pin)
      : (await verifyVoidPin(pin, place)).authorized;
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

import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { PendingOwnerSignup } from '@/apps/korvel/services/session/cloudSignIn/pendingOwnerSignup';
import {
  getBusinessProfile,
  refreshBusinessProfileFromCloud,
  saveBusinessProfile,
} from '@/apps/korvel/services/workspace/businessProfile';

/**
 * Gives a new business the settings that its owner typed before they left for Google's page: once, however often
 * they had to come back for it.
 */
export async function saveSignupSettings(signup: PendingOwnerSignup, session: KorvelSession): Promise<void> {
  const { businessId, branchId } = session;
  const known = await refreshBusinessProfileFromCloud(businessId).catch(() => getBusinessProfile(businessId));
  if (known.defaultBranchId) return;
  await saveBusinessProfile({
    businessId,
    businessName: signup.businessName,
    businessType: session.businessVertical,
    foodServicePaymentFlow: signup.foodServicePaymentFlow,
    country: signup.country,
    currency: signup.currency,
    timezone: signup.timezone,
    address: signup.address,
    defaultBranchId: branchId,
    branchName: signup.branchName,
    ownerFirstName: session.firstName,
    ownerDisplayName: signup.ownerName,
    ownerEmail: session.email,
  });
}

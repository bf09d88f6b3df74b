import type { BranchReceiptProfile, BusinessProfile } from '@/apps/korvel/offline/workspace/records';

export type { BranchReceiptProfile, BusinessProfile } from '@/apps/korvel/offline/workspace/records';

export type BusinessProfilePatch = Partial<BusinessProfile>;

/** Asks for an entry in the settings audit. */
export interface BusinessProfileAudit {
  action?: string;
  title?: string;
  actor?: { email?: string; userId?: string; businessId?: string; branchId?: string };
}

export async function getBusinessProfile(businessId?: string): Promise<BusinessProfile> {
  return { businessId: businessId ?? 'local-business', businessName: 'Korvel' };
}

export async function getBranchReceiptProfile(
  businessId: string,
  _branchId: string,
): Promise<BusinessProfile> {
  return getBusinessProfile(businessId);
}

export async function saveBusinessProfile(
  patch: BusinessProfilePatch,
  _audit?: BusinessProfileAudit,
): Promise<BusinessProfile> {
  return { ...(await getBusinessProfile(patch.businessId)), ...patch };
}

export async function saveBranchReceiptProfile(
  _record: BranchReceiptProfile,
  businessId: string,
  branchId: string,
): Promise<BusinessProfile> {
  return getBranchReceiptProfile(businessId, branchId);
}

export async function refreshBusinessProfileFromCloud(businessId: string): Promise<BusinessProfile> {
  return getBusinessProfile(businessId);
}

export async function cacheBusinessProfileIdentity(_identity: {
  businessId: string;
  businessName: string;
}): Promise<BusinessProfile | undefined> {
  return undefined;
}

export function getCachedBusinessProfile(_businessId: string): BusinessProfile | undefined {
  return undefined;
}

export function getBusinessProfileRevision(): number {
  return 0;
}

export function subscribeBusinessProfileChanges(_listener: (businessId: string) => void): () => void {
  return () => {};
}

export function clearBusinessProfileCache(): void {}

import { letHolderStay } from '@/apps/korvel/offline/devices/tillKeys';
import { returnKeptOwner } from '@/apps/korvel/offline/session/keptOwnerAccounts';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import type { OwnerBusinessRecord } from '@/apps/korvel/offline/workspace/types';
import {
  hasActiveSupabaseSession,
  signOutCurrentUser,
} from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { listOwnerBusinesses } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { firstNameOf } from '@/platform/values/peopleNames';

/**
 * The businesses that were set up on this device without an e-mail. No login leads to them: whoever signs out of
 * one has to be offered the way back.
 */
export async function listPasswordlessWorkspaces(): Promise<OwnerBusinessRecord[]> {
  const businesses = await listOwnerBusinesses();
  return businesses.filter(({ ownerEmail }) => !ownerEmail);
}

/** The one that is open now. Ask before another account takes its place. */
export async function getOpenPasswordlessWorkspace(): Promise<OwnerBusinessRecord | null> {
  const session = await loadVerifiedKorvelSession();
  const businesses = session?.email ? [] : await listPasswordlessWorkspaces();
  return businesses.find(({ businessId }) => businessId === session?.businessId) ?? null;
}

/** Opens the business as its owner left it, with or without a network. Whoever else is signed in here is signed out. */
export async function returnToPasswordlessWorkspace(business: OwnerBusinessRecord): Promise<KorvelSession> {
  const { businessId, defaultBranchId: branchId, businessType: businessVertical, ownerUserId } = business;
  if (await hasActiveSupabaseSession()) await signOutCurrentUser();
  await returnKeptOwner(ownerUserId);
  // A PIN gives them no new sign-in. A full device must not keep anybody out either.
  await letHolderStay(businessId).catch(() => undefined);
  return enterWorkplace({
    userId: ownerUserId,
    firstName: firstNameOf(business.ownerName) ?? 'Owner',
    businessId,
    branchId,
    role: 'owner',
    businessVertical,
    businessName: business.businessName,
    branchName: business.defaultBranchName,
  });
}

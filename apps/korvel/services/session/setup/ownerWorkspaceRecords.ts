import { renameSitter } from '@/apps/korvel/offline/devices/sittings';
import { renameAccount } from '@/apps/korvel/offline/session/deviceAccounts';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import type { BusinessVerticalId, FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/types';
import { normalizeBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { enterWorkplace, renameWorker } from '@/apps/korvel/services/session/workplace';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { getBusinessProfile, saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import {
  adoptOwnerUser,
  registerOwnerBusinessSnapshot,
  updateOwnerBusinessRecord,
} from '@/apps/korvel/services/workspace/ownerBusinesses';
import { publishProfile } from '@/apps/korvel/services/workspace/profileCloudCopy';
import { firstNameOf } from '@/platform/values/peopleNames';

/** The first payment flow of a café or a restaurant; other verticals have no settings of their own. */
export interface VerticalSettings {
  foodServicePaymentFlow?: FoodServicePaymentFlow;
}

/** The facts that an owner gives about a new business. */
export interface OwnerWorkspaceInput {
  ownerName: string;
  businessName: string;
  businessType: string;
  verticalSettings?: VerticalSettings;
  branchName: string;
  location: string;
  latitude?: number;
  longitude?: number;
  country: string;
  currency: string;
  timezone: string;
}

export interface WorkspaceIds {
  businessId: string;
  branchId: string;
  userId: string;
}

export type TidyWorkspaceInput = OwnerWorkspaceInput & { businessType: BusinessVerticalId };

/** The details as they are kept: trimmed, and with what a blank stands for. */
export function tidyWorkspaceInput(input: OwnerWorkspaceInput): TidyWorkspaceInput {
  return {
    ownerName: input.ownerName.trim(),
    businessName: input.businessName.trim(),
    businessType: normalizeBusinessVertical(input.businessType),
    verticalSettings: input.verticalSettings,
    branchName: input.branchName.trim() || 'Main Branch',
    location: input.location.trim(),
    latitude: input.latitude,
    longitude: input.longitude,
    country: input.country.trim(),
    currency: input.currency.trim() || 'PHP',
    timezone: input.timezone.trim() || 'Asia/Manila',
  };
}

const comparable = (text: string): string => text.trim().replace(/\s+/g, ' ').toLowerCase();

/** The same business as far as its owner can tell: another attempt at it must not make a second one. */
export function workspaceSetupMatchesInput(setup: OwnerWorkspaceInput, input: OwnerWorkspaceInput): boolean {
  return (
    normalizeBusinessVertical(setup.businessType) === normalizeBusinessVertical(input.businessType) &&
    comparable(setup.businessName) === comparable(input.businessName) &&
    (comparable(setup.branchName) || 'main branch') === (comparable(input.branchName) || 'main branch') &&
    (comparable(setup.ownerName) || 'owner') === (comparable(input.ownerName) || 'owner')
  );
}

/** Opens a workspace on this device: from here on everything works without a network. */
export async function enterWorkspace(
  input: OwnerWorkspaceInput,
  { businessId, branchId, userId }: WorkspaceIds,
  email = '',
): Promise<void> {
  const setup = tidyWorkspaceInput(input);
  const { businessType, country, currency, timezone } = setup;
  const ownerFirstName = firstNameOf(setup.ownerName) ?? 'Owner';

  // An owner who comes back to a waiting workspace finds it as they left it, not as they first typed it.
  const branches = await branchService.getCachedBranches(businessId);
  const branchName = branches.find((branch) => branch.id === branchId)?.branchName ?? setup.branchName;
  const profile = await getBusinessProfile(businessId);
  const isNew = !profile.defaultBranchId;
  const businessName = isNew ? setup.businessName : profile.businessName;

  await registerOwnerBusinessSnapshot({
    businessId,
    branchId,
    ownerUserId: userId,
    ownerName: setup.ownerName,
    ownerEmail: email,
    businessName,
    businessType,
    branchName,
    country,
    currency,
    timezone,
  });
  if (isNew) {
    await saveBusinessProfile({
      businessId,
      businessName,
      businessType,
      foodServicePaymentFlow: setup.verticalSettings?.foodServicePaymentFlow,
      country,
      currency,
      timezone,
      defaultBranchId: branchId,
      branchName,
      ownerFirstName,
      ownerDisplayName: setup.ownerName || 'Owner',
      ownerEmail: email || undefined,
      address: setup.location || undefined,
      latitude: setup.latitude,
      longitude: setup.longitude,
    });
  }
  if (branches.length === 0) {
    const first = { id: branchId, branchName, isPrimary: true, status: 'active', activeUserCount: 1 };
    await branchService.seedCachedBranches(businessId, [{ ...first, businessVertical: businessType }]);
  }
  await enterWorkplace({
    userId,
    email: email || undefined,
    firstName: ownerFirstName,
    businessId,
    branchId,
    role: 'owner',
    businessVertical: businessType,
    businessName,
    branchName,
  });
}

/** A workspace that waits on this device for the cloud. */
export interface WaitingWorkspace {
  businessId: string;
  /** How this device knows the owner until the cloud has given them a user id. */
  ownerUserId: string;
  email?: string;
}

const isOwnSession = (session: KorvelSession | null, { ownerUserId, email }: WaitingWorkspace): boolean =>
  session?.role === 'owner' &&
  (session.userId === ownerUserId || (Boolean(email) && session.email?.toLowerCase() === email));

/**
 * The name of the lock for opening an owner's account: two tabs would open one each, and the device would be
 * signed in to the one that has no business.
 */
export const OPENING_ACCOUNTS = 'korvel.openingAccounts';

/**
 * Whether the owner's cloud account may be opened now. It becomes the account of the whole device, so not while
 * somebody of another business is signed in, or nobody.
 */
export async function mayOpenOwnerAccount(workspace: WaitingWorkspace): Promise<boolean> {
  const session = await loadVerifiedKorvelSession().catch(() => null);
  return session?.businessId === workspace.businessId || isOwnSession(session, workspace);
}

/** The cloud has the workspace: records and, while the owner is signed in, the session take the owner's new id. */
export async function markWorkspaceInCloud(
  workspace: WaitingWorkspace,
  setup: OwnerWorkspaceInput,
  cloud: WorkspaceIds,
): Promise<void> {
  const { businessId, ownerUserId, email } = workspace;
  const session = await loadVerifiedKorvelSession().catch(() => null);
  await renameSitter(ownerUserId, cloud.userId);
  const view = isOwnSession(session, workspace) ? await cashierViewModeService.load() : undefined;
  await renameAccount(ownerUserId, cloud.userId);
  if (view) await cashierViewModeService.goOnWith(view);
  if (cloud.businessId !== businessId) {
    // An older cloud project chooses its own ids. Only the owner's own device goes over to them.
    if (session?.businessId !== businessId || !isOwnSession(session, workspace)) return;
    await enterWorkspace(setup, cloud, email);
  } else if (session && isOwnSession(session, workspace)) {
    await renameWorker(session, { userId: cloud.userId, email: email ?? session.email });
  }
  await adoptOwnerUser(ownerUserId, cloud.userId).catch(() => {});
  await updateOwnerBusinessRecord(cloud.businessId, {
    ownerUserId: cloud.userId,
    authStatus: 'supabase_created',
    syncStatus: 'synced',
    lastSyncError: undefined,
  }).catch(() => {});
  void publishProfile(cloud.businessId).catch(() => {});
}

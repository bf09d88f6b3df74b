import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { describeFailure } from '@/apps/korvel/offline/store/uploadFailures';
import { ensureAnonymousOwnerSession } from '@/apps/korvel/services/session/cloudAuthService';
import { loadVerifiedKorvelSession } from '@/apps/korvel/services/session/verifiedSession';
import { isSupabaseConfigured } from '@/platform/cloudProject';
import { openCloud } from '@/platform/openCloud';
import { newUuid } from './newUuid';
import { updateOwnerBusinessRecord } from './ownerBusinesses';
import {
  enterWorkspace,
  markWorkspaceInCloud,
  mayOpenOwnerAccount,
  type OwnerWorkspaceInput,
  type TidyWorkspaceInput,
  tidyWorkspaceInput,
  type WorkspaceIds,
  workspaceSetupMatchesInput,
} from './ownerWorkspaceRecords';

/** A business of an owner without an account, until the cloud has it. */
interface PasswordlessWorkspaceSetup extends TidyWorkspaceInput {
  businessId: string;
  branchId: string;
  workspaceUserId: string;
  /** The owner's id on this device when they already had a business here. */
  ownerUserId?: string;
  createdAt: string;
}

const isSetup = (stored: unknown): stored is PasswordlessWorkspaceSetup =>
  typeof stored === 'object' && stored !== null && 'businessId' in stored && 'workspaceUserId' in stored;

/** Oldest first. Earlier versions of the app kept a single one. */
const waiting = createJsonStore<PasswordlessWorkspaceSetup[]>({
  key: 'korvel.passwordlessWorkspaceSetup.v2',
  defaults: () => [],
  deviceOnly: true,
  normalize: (stored) => [stored].flat().filter(isSetup),
});

export const hasWaitingPasswordlessWorkspace = async (): Promise<boolean> =>
  (await waiting.load()).length > 0;

const ownerOf = (setup: PasswordlessWorkspaceSetup): string => setup.ownerUserId ?? setup.workspaceUserId;

const without = (setup: PasswordlessWorkspaceSetup) => (setups: PasswordlessWorkspaceSetup[]) =>
  setups.filter((other) => other.businessId !== setup.businessId);

async function newSetup(input: OwnerWorkspaceInput): Promise<PasswordlessWorkspaceSetup> {
  const session = await loadVerifiedKorvelSession().catch(() => null);
  return {
    ...tidyWorkspaceInput(input),
    businessId: newUuid(),
    branchId: newUuid(),
    workspaceUserId: newUuid(),
    ownerUserId: session?.role === 'owner' ? session.userId : undefined,
    createdAt: new Date().toISOString(),
  };
}

/** Needs nothing but this device; the cloud hears of the business in the background. */
export async function createPasswordlessOwnerWorkspace(
  input: OwnerWorkspaceInput,
): Promise<WorkspaceIds & { syncStatus: 'pending' }> {
  const setups = await waiting.load();
  const earlier = setups.find((setup) => workspaceSetupMatchesInput(setup, input));
  const setup = earlier ?? (await newSetup(input));
  const { businessId, branchId } = setup;
  const ids = { businessId, branchId, userId: ownerOf(setup) };
  if (!earlier) await waiting.update((others) => [...others, setup]);
  try {
    await enterWorkspace(setup, ids);
  } catch (error) {
    // The owner may now change the details: what never opened must not reach the cloud beside it.
    if (!earlier) await waiting.update(without(setup)).catch(() => {});
    throw error;
  }
  void syncPendingPasswordlessOwnerWorkspace().catch(() => {});
  return { ...ids, syncStatus: 'pending' };
}

async function createInCloud(setup: PasswordlessWorkspaceSetup): Promise<void> {
  const client = await openCloud();
  if (!client) throw new Error('Supabase is not configured on this device.');
  const { user } = await ensureAnonymousOwnerSession();
  const { data, error } = await client.rpc('ortano_create_passwordless_owner_workspace_v1', {
    p_business_name: setup.businessName,
    p_business_id: setup.businessId,
    p_branch_id: setup.branchId,
    p_user_id: setup.workspaceUserId,
    p_business_vertical: setup.businessType,
    p_vertical_settings: setup.verticalSettings ?? {},
    p_branch_name: setup.branchName,
    p_currency: setup.currency,
    p_timezone: setup.timezone,
    p_full_name: setup.ownerName || 'Owner',
  });
  if (error) throw error;
  const created = Array.isArray(data) ? data[0] : data;
  const cloud = {
    businessId: created?.business_id ?? setup.businessId,
    branchId: created?.branch_id ?? setup.branchId,
    userId: user.id,
  };
  const ownerUserId = ownerOf(setup);
  await markWorkspaceInCloud({ businessId: setup.businessId, ownerUserId }, setup, cloud);
  await waiting.update((setups) =>
    without(setup)(setups).map((other) =>
      ownerOf(other) === ownerUserId ? { ...other, ownerUserId: user.id } : other,
    ),
  );
}

async function sendWaitingSetups(): Promise<boolean> {
  const tried = new Set<string>();
  for (;;) {
    const setups = await waiting.load();
    const setup = setups.find((other) => !tried.has(other.businessId));
    if (!setup) return setups.length === 0;
    const { businessId } = setup;
    tried.add(businessId);
    if (!isSupabaseConfigured || !(await mayOpenOwnerAccount({ businessId, ownerUserId: ownerOf(setup) })))
      continue;
    try {
      await createInCloud(setup);
    } catch (error) {
      const lastSyncError = describeFailure(error, 'The cloud did not answer.').slice(0, 240);
      await updateOwnerBusinessRecord(businessId, { syncStatus: 'pending', lastSyncError }).catch(() => {});
    }
  }
}

let running: Promise<boolean> | null = null;

/** True when the cloud has every business that was set up here without an account. */
export function syncPendingPasswordlessOwnerWorkspace(): Promise<boolean> {
  running ??= sendWaitingSetups()
    .catch(() => false)
    .finally(() => {
      running = null;
    });
  return running;
}

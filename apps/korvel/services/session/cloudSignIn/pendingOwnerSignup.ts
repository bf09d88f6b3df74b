import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { noteGoodsHere } from '@/apps/korvel/offline/sync/syncCursors';
import type { FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/types';
import { pulledModuleOf } from '@/apps/korvel/services/cloud/syncModules';
import { openCloud } from '@/platform/cloud/openCloud';

/**
 * The form that an owner filled in before they left for Google's page: they come back to it with an account.
 */
export interface PendingOwnerSignup {
  email?: string;
  ownerName: string;
  businessName: string;
  businessType: string;
  branchName?: string;
  currency?: string;
  timezone?: string;
  country?: string;
  address?: string;
  /** How the customers of a café or a restaurant pay. */
  foodServicePaymentFlow?: FoodServicePaymentFlow;
  /** Chosen at the first attempt: another one then finds the same business instead of making a second. */
  workspaceIds?: { businessId: string; branchId: string; userId: string };
}

const pending = createJsonStore<PendingOwnerSignup | null>({
  key: 'korvel.pendingOwnerSignup.v1',
  defaults: () => null,
  owner: 'installation',
});

export async function savePendingOwnerSignup(signup: PendingOwnerSignup): Promise<void> {
  await pending.save(signup).catch(() => undefined);
}

export async function loadPendingOwnerSignup(): Promise<PendingOwnerSignup | null> {
  return pending.load().catch(() => null);
}

export async function clearPendingOwnerSignup(): Promise<void> {
  await pending.remove().catch(() => undefined);
}

export interface OwnerBootstrapRequest {
  businessName: string;
  branchName?: string;
  currency?: string;
  timezone?: string;
  fullName?: string;
  businessVertical?: string;
  verticalSettings?: object;
  /** Ids that this device has chosen already; they count only when all three are given. */
  businessId?: string;
  branchId?: string;
  userId?: string;
}

export interface OwnerBootstrapResult {
  businessId?: string;
  branchId?: string;
  userId?: string;
  /** False when the cloud found a workspace that this owner already had. */
  created: boolean;
}

interface WorkspaceRow {
  business_id?: string;
  branch_id?: string;
  user_id?: string;
  created?: boolean;
}

interface CloudError {
  code?: string;
  message?: string;
}

/** The cloud project may be older than this app and lack the procedure. */
function isMissing(procedure: string, { code, message = '' }: CloudError): boolean {
  return (
    code === 'PGRST202' ||
    /could not find the function/i.test(message) ||
    new RegExp(`function .*${procedure}.* does not exist`, 'i').test(message)
  );
}

function resultOf(data: WorkspaceRow | WorkspaceRow[] | null): OwnerBootstrapResult {
  const row = Array.isArray(data) ? data[0] : data;
  return {
    businessId: row?.business_id,
    branchId: row?.branch_id,
    userId: row?.user_id,
    created: Boolean(row?.created),
  };
}

async function noted({ businessVertical }: OwnerBootstrapRequest, result: OwnerBootstrapResult) {
  const { created, businessId, branchId } = result;
  if (created && businessId && branchId) {
    await noteGoodsHere(pulledModuleOf(businessVertical), { businessId, branchId });
  }
  return result;
}

/** Creates the owner's business, its first branch and the owner's place in it, or finds the ones they have. */
export async function bootstrapOwnerAccount(request: OwnerBootstrapRequest): Promise<OwnerBootstrapResult> {
  const cloud = await openCloud();
  if (!cloud) throw new Error('Supabase is not configured on this device.');
  const names = {
    p_business_name: request.businessName,
    p_branch_name: request.branchName ?? 'Main Branch',
    p_currency: request.currency ?? 'PHP',
    p_timezone: request.timezone ?? 'Asia/Manila',
    p_full_name: request.fullName ?? null,
  };
  const { businessId, branchId, userId } = request;
  const ids = { p_business_id: businessId, p_branch_id: branchId, p_user_id: userId };
  const vertical = {
    p_business_vertical: request.businessVertical ?? 'retail',
    p_vertical_settings: request.verticalSettings ?? {},
  };
  const withIds = [
    ['ortano_create_owner_workspace_v4', { ...names, ...ids, ...vertical }],
    ['ortano_create_owner_workspace_v3', { ...names, ...ids, ...vertical }],
    ['korvel_bootstrap_owner_v2', { ...names, ...ids }],
  ] as const;
  if (businessId && branchId && userId) {
    for (const [procedure, parameters] of withIds) {
      const { data, error } = await cloud.rpc(procedure, parameters);
      if (!error) return noted(request, resultOf(data));
      if (!isMissing(procedure, error)) throw error;
    }
  }
  const { data, error } = await cloud.rpc('korvel_bootstrap_owner', names);
  if (error) throw error;
  return noted(request, resultOf(data));
}

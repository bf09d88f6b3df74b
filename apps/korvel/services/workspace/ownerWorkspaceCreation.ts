import type { BusinessVerticalId, FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/records';

export interface VerticalSettings {
  foodServicePaymentFlow?: FoodServicePaymentFlow;
}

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

export interface PendingLocalAccount extends OwnerWorkspaceInput {
  email: string;
  businessType: BusinessVerticalId;
  localBusinessId: string;
  localBranchId: string;
  localUserId: string;
  createdAt: string;
  lastSyncAttemptAt?: string;
  lastSyncError?: string;
}

export interface WorkspaceIds {
  businessId: string;
  branchId: string;
  userId: string;
}

export type PendingAccountSync =
  | { status: 'no_pending' }
  | { status: 'offline' }
  | { status: 'error'; message: string }
  | { status: 'email_verification_pending'; email: string }
  | ({ status: 'saved_on_device'; reason: string } & WorkspaceIds)
  | ({ status: 'synced' } & WorkspaceIds);

export async function createPasswordlessOwnerWorkspace(
  _input: OwnerWorkspaceInput,
): Promise<WorkspaceIds & { syncStatus: 'pending' }> {
  throw new Error('Not built yet.');
}

export async function syncPendingPasswordlessOwnerWorkspace(): Promise<boolean> {
  return false;
}

export async function createPendingLocalAccount(
  _input: OwnerWorkspaceInput & { email: string; password: string },
): Promise<PendingLocalAccount> {
  throw new Error('Not built yet.');
}

export async function enterPendingLocalWorkspace(): Promise<WorkspaceIds> {
  throw new Error('No saved workspace setup was found.');
}

export async function loadPendingLocalAccount(): Promise<PendingLocalAccount | null> {
  return null;
}

export async function syncPendingLocalAccount(): Promise<PendingAccountSync> {
  return { status: 'no_pending' };
}

export async function clearPendingLocalAccount(): Promise<void> {}

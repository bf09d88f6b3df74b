import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { settingsAuditService } from '@/apps/korvel/services/audit/settingsAuditService';
import { lanRelayService } from '@/apps/korvel/services/devices/lanRelayService';
import { type TypedPin, typedPinOf } from '@/apps/korvel/services/pins/sharedPin';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import {
  hasInventoryResetPin,
  verifyInventoryResetPin,
} from '@/apps/korvel/services/settings/inventoryResetPinService';
import { RESET_REFUSALS, requireOwnerPin } from '@/apps/korvel/services/settings/resetPins';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { openCloud } from '@/platform/cloud/openCloud';
import { localOperationalResetService } from './localOperationalResetService';
import { operationalSyncCoordinator } from './operationalSyncCoordinator';

interface CloudAnswer {
  resetEpoch?: number;
  deleted?: Record<string, number>;
  resetVerified?: boolean;
  /** The reason why the PIN was refused. */
  refused?: keyof typeof RESET_REFUSALS;
}

async function resetInCloud({ businessId, branchId }: BranchScope, pin?: TypedPin): Promise<CloudAnswer> {
  const cloud = await openCloud().catch(() => null);
  if (!cloud) throw new UserActionError('Connect once to reset this branch safely on every device.');
  const { data, error } = await cloud.rpc('korvel_reset_branch_operational_data', {
    p_business_id: businessId,
    p_branch_id: branchId,
    p_pin_salt: pin?.salt,
    p_pin_hash: pin?.hash,
  });
  if (error) throw new UserActionError(error.message || 'The branch reset could not be completed.');
  const answer = (data ?? {}) as CloudAnswer;
  if (answer.refused) throw new UserActionError(RESET_REFUSALS[answer.refused]);
  if (!answer.resetVerified) throw new UserActionError('The branch reset could not be completed.');
  return answer;
}

export interface BranchReset {
  resetPin: string;
  /** Needed where the branch has one. */
  ownerPin: string;
  onStep?: (text: string) => void;
}

/** Everybody who may at all, and knows both PINs. */
async function mayReset({
  resetPin,
  ownerPin,
}: BranchReset): Promise<BranchScope & { email?: string; userId: string }> {
  const session = await requireRight('settings.manage');
  if (!isOwnerHere(session.role)) {
    throw new UserActionError('Only the business owner can reset branch data.');
  }
  if (!(await hasInventoryResetPin())) {
    throw new UserActionError('Create a Reset PIN above before resetting branch data.');
  }
  if (!(await verifyInventoryResetPin(resetPin)).authorized) {
    throw new UserActionError('Incorrect Reset PIN. Reset cancelled.');
  }
  await requireOwnerPin(session, ownerPin);
  return session;
}

export interface BranchResetResult {
  /** Records that the cloud has removed. */
  removed: number;
  /** Some of the branch's other devices heard of it at once. All others do when they next reach the cloud, or one of these. */
  isHeard: boolean;
}

/** Empties the branch where somebody works, in the cloud and on this device; others follow by themselves. */
export async function resetBranchData(reset: BranchReset): Promise<BranchResetResult> {
  const { onStep = () => undefined } = reset;
  onStep('Verifying owner access…');
  const actor = await mayReset(reset);
  const { businessId, branchId } = actor;
  // A business that was never to leave this device has nothing anywhere else.
  const isInCloud = isSupabaseConfigured && isCloudWorkspaceScope(businessId, branchId);
  await operationalSyncCoordinator.quiesce();
  try {
    onStep('1 of 3 · Resetting and verifying cloud records…');
    const answer = isInCloud ? await resetInCloud(actor, typedPinOf(branchId)) : {};
    onStep('2 of 3 · Clearing and verifying this main device…');
    // If this fails, the next sync does it again: the device then finds that it is behind the cloud's reset.
    await localOperationalResetService.purge(businessId, branchId, answer.resetEpoch);
    // Devices without a line hear of it from this one.
    onStep('3 of 3 · Notifying connected order takers and displays…');
    const isHeard = await lanRelayService
      .broadcastProjection({ businessId, branchId, projection: { resetEpoch: answer.resetEpoch } })
      .catch(() => false);
    await settingsAuditService.record({
      action: 'branch_data_reset',
      title: 'Branch data reset',
      previousValue: 'All records of the branch',
      newValue: 'None',
      actor,
    });
    const removed = Object.values(answer.deleted ?? {}).reduce((sum, count) => sum + Number(count || 0), 0);
    return { removed, isHeard };
  } finally {
    operationalSyncCoordinator.resume();
    cacheAsideService.publish([
      ...['products', 'inventory', 'transactions', 'cashbox', 'sales_summary', 'customers'],
      ...['operations', 'reports', 'notifications', 'timeline'],
    ]);
  }
}

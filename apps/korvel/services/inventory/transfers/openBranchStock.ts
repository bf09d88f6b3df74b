import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/records';
import { synchronizeModuleScope } from '@/apps/korvel/services/cloud/moduleSyncEngine';
import { pulledModuleOf, refreshModuleDatasetSyncFlags } from '@/apps/korvel/services/cloud/syncModules';
import { canViewWorkspaceBranchDomain } from '@/apps/korvel/services/workspace/branchVisibility';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { actsFor } from './changeTransfer';

/**
 * Brings the stock of another branch to this device, as far as it can be reached now. False where the owner doesn't show
 * it to this one: it then asks by the names of its own goods.
 */
export async function openBranchStock(
  session: KorvelSession,
  { id: branchId, businessVertical }: BranchRecord,
): Promise<boolean> {
  const { businessId } = session;
  const { workspaceMainVisibility: grants } = await getBusinessProfile(businessId);
  const isShown = canViewWorkspaceBranchDomain(grants, session.branchId, branchId, 'inventory');
  if (!actsFor(session, branchId) && !isShown) return false;
  const module = pulledModuleOf(businessVertical);
  const datasets = ['catalog', 'inventory'];
  // A device that has never worked there does not know yet what it may pull, and would find an empty shelf.
  await refreshModuleDatasetSyncFlags(module, businessId, branchId).catch(() => {});
  const request = { module, businessId, branchId, userId: session.userId, datasets, reason: 'transfer' };
  await synchronizeModuleScope({ ...request, allowSnapshot: true }).catch(() => {});
  return true;
}

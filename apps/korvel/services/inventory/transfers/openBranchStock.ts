import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { isPulledWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { synchronizeModuleScope } from '@/apps/korvel/services/cloud/pullEngine';
import { pulledModuleOf, refreshModuleDatasetSyncFlags } from '@/apps/korvel/services/cloud/syncModules';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { canViewWorkspaceBranchDomain } from '@/apps/korvel/services/workspace/branchVisibility';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { supabase } from '@/platform/cloud/supabase';
import { fillText } from '@/platform/values/filledText';
import { actsFor } from './actsFor';

async function pullStock(
  session: KorvelSession,
  { id: branchId, businessVertical }: BranchRecord,
): Promise<void> {
  const { businessId } = session;
  const module = pulledModuleOf(businessVertical);
  const datasets = ['catalog', 'inventory'];
  // A device that has never worked there does not know yet what it may pull, and would find an empty shelf.
  const readable = await refreshModuleDatasetSyncFlags(module, businessId, branchId);
  if (readable.length === 0 && supabase && isPulledWorkspaceScope(businessId, branchId)) {
    throw new Error('Nothing of the branch can be read.');
  }
  const request = { module, businessId, branchId, userId: session.userId, datasets, reason: 'transfer' };
  await synchronizeModuleScope({ ...request, allowSnapshot: true });
}

/**
 * Reads another branch's stock before anything is done for it: what it sells, and has, may be unknown
 * here, or others by now. Without a network it has to wait for somebody who works there.
 */
export async function reachStockOf(
  session: KorvelSession,
  branchIds: ReadonlyArray<string | undefined>,
): Promise<void> {
  const others = branchIds.filter((id) => id && id !== session.branchId && actsFor(session, id));
  if (others.length === 0) return;
  const branches = await branchService
    .listTransferBranches(session.businessId)
    .catch((): BranchRecord[] => []);
  for (const branch of branches.filter(({ id }) => others.includes(id))) {
    await pullStock(session, branch).catch(() => {
      throw new UserActionError(
        fillText(
          'This device cannot read now what {branch} has in stock. Connect to the internet and try again, or let somebody there do it.',
          { branch: branch.branchName },
        ),
      );
    });
  }
}

/**
 * Brings the stock of another branch to this device, as far as it can be reached now. False where the owner doesn't show
 * it to this one: it then asks by the names of its own goods.
 */
export async function openBranchStock(session: KorvelSession, branch: BranchRecord): Promise<boolean> {
  const { businessId } = session;
  const { id: branchId } = branch;
  const { workspaceMainVisibility: grants } = await getBusinessProfile(businessId);
  const isShown = canViewWorkspaceBranchDomain(grants, session.branchId, branchId, 'inventory');
  if (!actsFor(session, branchId) && !isShown) return false;
  await pullStock(session, branch).catch(() => {});
  return true;
}

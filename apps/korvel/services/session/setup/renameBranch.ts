import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { branchService } from '@/apps/korvel/services/workspace/branchService';

/**
 * Renames a branch for people, and asks for their right: the directory of branches itself is read before
 * anybody's rights are known.
 */
export async function renameBranch(
  businessId: string,
  branchId: string,
  name: string,
): Promise<BranchRecord> {
  await requireRight('store_profile.manage', 'settings.manage');
  return branchService.renameBranch(businessId, branchId, name);
}

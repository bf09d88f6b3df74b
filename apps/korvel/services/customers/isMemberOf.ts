import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { membershipService } from './membershipService';
import { rewardProgramService } from './rewardProgramService';

/** Whether the customer has a membership that holds today: one that was sold to them, or the branch's member card. */
export async function isMemberOf(branch: BranchScope, customerId: string): Promise<boolean> {
  const sold = await membershipService.listMemberships(branch.businessId, branch.branchId, customerId);
  if (sold.some(({ status }) => status === 'active' || status === 'expiring_soon')) return true;
  const today = philippineBusinessDate();
  return (await rewardProgramService.cardsOfCustomer(branch, customerId)).some(
    ({ kind, status, expiresAt = today }) =>
      kind === 'membership' && status === 'active' && expiresAt >= today,
  );
}

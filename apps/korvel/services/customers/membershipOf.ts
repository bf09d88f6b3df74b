import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { membershipService } from './membershipService';
import { rewardProgramService } from './rewardProgramService';

export interface HeldMembership {
  name: string;
  number: string;
  /** What the shop has promised its members, in its own words. */
  benefits: readonly string[];
}

const upperFirst = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** The membership of a customer that holds today: one that was sold to them, or the branch's member card. */
export async function membershipOf(
  branch: BranchScope,
  customerId: string,
): Promise<HeldMembership | undefined> {
  const sold = await membershipService.listMemberships(branch.businessId, branch.branchId, customerId);
  const held = sold.find(({ status }) => status === 'active' || status === 'expiring_soon');
  const card = (await rewardProgramService.cardsOfCustomer(branch, customerId)).find(
    ({ kind, status }) => kind === 'membership' && status === 'active',
  );
  const { benefits = [] } = card?.program.configuration ?? {};
  if (held) {
    const number = `#${held.id.slice(0, 8).toUpperCase()}`;
    return { name: upperFirst(held.tier || 'Member'), number, benefits };
  }
  return card && { name: card.programName, number: card.cardNumber, benefits };
}

export const isMemberOf = async (branch: BranchScope, customerId: string): Promise<boolean> =>
  (await membershipOf(branch, customerId)) !== undefined;

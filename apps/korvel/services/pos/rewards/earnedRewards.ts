import { customerPasses } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { ProgramKind, RewardCatalogItem } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import {
  type CustomerCard,
  rewardProgramService,
} from '@/apps/korvel/services/customers/rewardProgramService';
import {
  type CustomerValueProgram,
  canClaimCustomerProgramReward,
} from '@/apps/korvel/services/customers/valuePrograms';
import { passTokenOf } from '@/apps/korvel/services/pos/scannedCode';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { type CounterClaim, withMember } from './counterClaim';
import { OutOfStock, worthOf } from './rewardOnSale';

/** Something that a customer's card gives, and how far they are from it. */
export interface EarnedReward {
  card: CustomerCard;
  item: RewardCatalogItem;
  /** Points or stamps that are still missing. */
  missing: number;
  /** Some perks are for members of a longer plan. */
  isLongEnough: boolean;
  /** There is none left to give. */
  isOut: boolean;
}

const KINDS: readonly ProgramKind[] = ['points', 'punch', 'membership'];

/** Twelve months that were paid for are a year. */
function memberOf(card: CustomerCard): CustomerValueProgram {
  const months = card.plan?.durationMonths;
  const isYears = months !== undefined && months % 12 === 0;
  return {
    ...card,
    membershipDurationValue: isYears ? months / 12 : months,
    membershipDurationUnit: isYears ? 'years' : 'months',
  };
}

/** The cards of a customer that count at this branch, as far as this device knows. */
export async function activeCardsOf(branch: BranchScope, customerId: string): Promise<CustomerCard[]> {
  const cards = await rewardProgramService.cardsOfCustomer(branch, customerId);
  return KINDS.flatMap((kind) => cards.filter((card) => card.kind === kind)).filter(
    ({ status, program }) => status === 'active' && program.enabled,
  );
}

/** Lists what these cards give. */
export async function listEarnedRewards(
  branch: BranchScope,
  cards: readonly CustomerCard[],
): Promise<EarnedReward[]> {
  const earned = cards.flatMap((card) =>
    (card.program.configuration.catalog ?? [])
      .filter(({ active }) => active)
      .map((item) => ({
        card,
        item,
        missing: card.kind === 'membership' ? 0 : Math.max(0, item.requirement - card.currentValue),
        isLongEnough:
          card.kind !== 'membership' ||
          canClaimCustomerProgramReward(memberOf(card), 0, item.membershipDurationRequirement),
      })),
  );
  const isOut = (item: RewardCatalogItem) =>
    worthOf(branch, item).then(
      () => false,
      (fault) => fault instanceof OutOfStock,
    );
  return Promise.all(earned.map(async (reward) => ({ ...reward, isOut: await isOut(reward.item) })));
}

/** The cloud puts the points aside. Nothing is used up before the reward is given out. */
export async function claimEarnedReward(
  scope: BranchScope,
  { card, item }: Pick<EarnedReward, 'card' | 'item'>,
): Promise<CounterClaim> {
  await worthOf(scope, item);
  return withMember(await rewardProgramService.redeemProgramRewardAtPos(card.id, item.id));
}

/** Whose card was scanned. */
export async function memberOfPass({ businessId }: BranchScope, scanned: string): Promise<Customer> {
  const query = { where: 'token = ?', params: [passTokenOf(scanned) ?? ''], limit: 1 };
  const [pass] = await customerPasses.find({ businessId }, query);
  const customer = pass && (await customerService.getCustomer(pass.customerId));
  if (!customer)
    throw new UserActionError(
      'This customer card could not be found. Confirm that it belongs to this branch.',
    );
  return customer;
}

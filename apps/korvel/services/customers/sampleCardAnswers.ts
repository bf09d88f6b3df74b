import { sampleClaims } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { RewardClaim } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { PageAnswers } from '@/platform/page/pageAnswers';
import { type CustomerCard, rewardProgramService } from './rewardProgramService';
import { isSampleCard } from './sampleCards';

export interface SamplePage {
  branch: BranchScope;
  customer: Pick<Customer, 'id' | 'customerName'>;
  businessName: string;
  businessVertical: string;
}

/** "Aling N.": whoever finds the link reads no full name. */
function labelOf(name: string): string {
  const [first = 'Customer', ...others] = name.split(/\s+/).filter(Boolean);
  const last = others.at(-1)?.charAt(0).toUpperCase();
  return last ? `${first} ${last}.` : first;
}

const claimRow = (claim: RewardClaim) => ({
  id: claim.id,
  program_id: claim.programId,
  program_type: claim.programType,
  reward_name: claim.rewardName,
  claim_code: claim.claimCode,
  requirement: claim.requirement,
  status: claim.status === 'pending' && Date.parse(claim.expiresAt) <= Date.now() ? 'expired' : claim.status,
  expires_at: claim.expiresAt,
});

const cardRow = ({ program, plan, ...card }: CustomerCard, claims: readonly RewardClaim[]) => ({
  id: program.id,
  kind: card.kind,
  name: card.programName,
  status: card.status,
  current_value: card.currentValue,
  joined_at: card.joinedAt,
  expires_at: card.expiresAt ?? null,
  // Nobody asks for another plan in a practice shop: there is none to look at the payment.
  configuration: { ...program.configuration, plans: undefined },
  membership_plan_label: plan?.label ?? null,
  membership_duration_value: plan?.durationMonths ?? null,
  membership_duration_unit: plan ? 'months' : null,
  requested_membership_plan_label: null,
  claims: claims.filter(({ enrollmentId }) => enrollmentId === card.id).map(claimRow),
});

/** Answers from this device what a customer's page in a practice shop asks of the cloud. */
export const answersOfSamplePage =
  ({ branch, customer, businessName, businessVertical }: SamplePage): PageAnswers =>
  async (procedure, parameters) => {
    const held = await rewardProgramService.cardsOfCustomer(branch, customer.id);
    const cards = held.filter(({ id, status }) => isSampleCard(id) && status === 'active');
    switch (procedure) {
      case 'korvel_public_loyalty_lookup': {
        const points = cards.find(({ kind }) => kind === 'points')?.currentValue ?? 0;
        return {
          business_name: businessName,
          business_vertical: businessVertical,
          public_label: labelOf(customer.customerName),
          points_balance: points,
          available_to_claim: points,
          rewards: [],
          claims: [],
        };
      }
      case 'korvel_public_customer_value_card_lookup': {
        const ofCustomer = { where: 'customer = ?', params: [customer.id] };
        const claims = await sampleClaims.find(branch, ofCustomer);
        return { programs: cards.map((card) => cardRow(card, claims)) };
      }
      case 'korvel_public_claim_customer_program_reward': {
        const asked = parameters as { p_program_id: string; p_catalog_item_id: string };
        const card = cards.find(({ programId }) => programId === asked.p_program_id);
        if (!card) throw new Error('program_not_active');
        return claimRow(
          await rewardProgramService.redeemProgramRewardAtPos(card.id, asked.p_catalog_item_id),
        );
      }
      default:
        return null;
    }
  };

import { rewardPrograms, sampleCards, sampleClaims } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type {
  ProgramKind,
  RewardClaim,
  RewardProgram,
  SampleCard,
} from '@/apps/korvel/offline/customers/loyaltyRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { addMonths, defaultConfiguration, programIdOf } from './loyaltyRules';

// These cards are for people who learn the app: they give out rewards as well. Nothing of that reaches the
// cloud, and nothing of it needs one.

const SAMPLE_PROGRAM_NAMES: Readonly<Record<ProgramKind, string>> = {
  points: 'Sample Points Rewards',
  punch: 'Sample 10-Visit Punch Card',
  membership: 'Sample Membership Perks',
};
const PROGRAM_KINDS = ['points', 'punch', 'membership'] as const;
const VALUES: Readonly<Record<ProgramKind, number>> = { points: 60, punch: 7, membership: 0 };
const CLAIM_MS = 30 * 60_000;

export const isSampleCard = (id: string): boolean => id.startsWith('sample-enrollment:');
export const isSampleCode = (code: string): boolean => code.startsWith('DEMO-');

export interface SampleHolder extends BranchScope {
  customerId: string;
  customerName: string;
}

/** Gives the customer of a practice shop a card of each program, with something on it. */
export async function ensureSampleEnrollments({
  businessId,
  branchId,
  customerId,
  customerName,
}: SampleHolder): Promise<void> {
  const branch = { businessId, branchId };
  const now = new Date().toISOString();
  const today = philippineBusinessDate();
  const place = [businessId, branchId].map(encodeURIComponent).join(':');
  const programs = PROGRAM_KINDS.map(
    (kind): RewardProgram => ({
      ...branch,
      id: programIdOf(branch, kind),
      kind,
      name: SAMPLE_PROGRAM_NAMES[kind],
      enabled: true,
      publicRegistrationEnabled: true,
      configuration: defaultConfiguration(kind),
      updatedAt: now,
    }),
  );
  const cards = programs.map(({ id: programId, kind }): SampleCard => {
    const card = {
      ...branch,
      id: `sample-enrollment:${place}:${kind}:${encodeURIComponent(customerId)}`,
      customerId,
      customerName,
      programId,
      cardNumber: `DEMO-${kind.toUpperCase()}-001`,
      status: 'active' as const,
      joinedAt: now,
      updatedAt: now,
      currentValue: VALUES[kind],
    };
    if (kind !== 'membership') return card;
    const plan = { id: 'sample-monthly', label: 'Sample Monthly', cycle: 'monthly' as const };
    return {
      ...card,
      startsAt: today,
      expiresAt: addMonths(today, 12),
      plan: { ...plan, price: 299, durationMonths: 1 },
    };
  });
  await writeTogether(async (together) => {
    await rewardPrograms.save(programs, together);
    await sampleCards.save(cards, together);
  });
}

/** Takes what the reward costs off the card, and answers a code that works on this device. */
export const claimSampleReward = (
  { businessId }: Pick<BranchScope, 'businessId'>,
  cardId: string,
  itemId: string,
): Promise<RewardClaim> =>
  writeTogether(async (together) => {
    const card = await sampleCards.get({ businessId }, cardId, together);
    if (!card) throw new UserActionError('The sample customer card is no longer available.');
    const program = await rewardPrograms.get({ businessId }, card.programId, together);
    const item = program?.configuration.catalog?.find(({ id, active }) => id === itemId && active);
    if (!program || !item) throw new UserActionError('This sample reward is no longer active.');
    const { requirement, name, rewardType } = item;
    const cost = program.kind === 'membership' ? 0 : requirement;
    if (card.currentValue < cost) {
      const missing = { value: card.currentValue, missing: cost - card.currentValue };
      throw new UserActionError(
        program.kind === 'points'
          ? fillText('Not Eligible Yet. Current points: {value}. Still needed: {missing}.', missing)
          : fillText('Not Eligible Yet. Current punches: {value}. Still needed: {missing}.', missing),
      );
    }
    const now = Date.now();
    const claim: RewardClaim = {
      businessId,
      branchId: card.branchId,
      id: `sample-claim:${cardId}:${itemId}:${now}`,
      customerId: card.customerId,
      enrollmentId: cardId,
      programId: program.id,
      programType: program.kind,
      itemId,
      rewardName: name,
      rewardType,
      claimCode: `DEMO-${now.toString(36).toUpperCase()}`,
      status: 'pending',
      requirement,
      snapshot: item,
      createdAt: new Date(now).toISOString(),
      expiresAt: new Date(now + CLAIM_MS).toISOString(),
      updatedAt: new Date(now).toISOString(),
    };
    await sampleClaims.save([claim], together);
    await sampleCards.save([{ ...card, currentValue: card.currentValue - cost }], together);
    return claim;
  });

/** A claim that can still be given out. */
export async function openSampleClaim(businessId: string, code: string): Promise<RewardClaim> {
  const query = { where: 'code = ?', params: [code], limit: 1 };
  const [claim] = await sampleClaims.find({ businessId }, query);
  if (!claim) throw new UserActionError('This sample reward claim was not found.');
  if (claim.status !== 'pending') throw new UserActionError('This sample reward was already claimed.');
  return claim;
}

export async function redeemSampleClaim(
  businessId: string,
  code: string,
  sale: { transactionId?: string; receiptNumber?: string; processedByName?: string },
): Promise<RewardClaim> {
  const claim = await openSampleClaim(businessId, code);
  const redeemedAt = new Date().toISOString();
  const { transactionId, receiptNumber, processedByName } = sale;
  const posClaim = { transactionId, receiptNumber, processedByName, processedAt: redeemedAt };
  const redeemed: RewardClaim = {
    ...claim,
    status: 'redeemed',
    redeemedAt,
    snapshot: { ...claim.snapshot, posClaim },
  };
  await sampleClaims.save([redeemed]);
  return redeemed;
}

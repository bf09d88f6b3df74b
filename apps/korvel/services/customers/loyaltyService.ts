import {
  collectedBy,
  loyaltyEntries,
  pointsFromBefore,
  rewardPrograms,
} from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { LoyaltyEarnRule, LoyaltyEntry } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { businessDateIn, startOfBusinessDay } from '@/platform/values/businessDate';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { calculateEarnedPoints, DEFAULT_EARN_RULE } from './loyaltyRules';

export interface LoyaltyBalance {
  customerId: string;
  balance: number;
}

interface EntryInput {
  businessId: string;
  branchId?: string;
  customerId: string;
  reason?: string;
  metadata?: Record<string, unknown>;
  createdBy?: string;
}

export interface EarnInput extends EntryInput {
  /** Pesos. */
  spendAmount: number;
  earnRule?: LoyaltyEarnRule;
  transactionId?: string;
}

export interface RedeemInput extends EntryInput {
  points: number;
  redeemRule?: Record<string, unknown> & { discountAmount?: number };
}

/** Devices that are apart enter the same thing once. */
export const entryIdOf = (customerId: string, ...cause: readonly string[]) =>
  namedUuid('loyalty entry', customerId, ...cause);

export const earnedIdOf = (customerId: string, saleId: string) => entryIdOf(customerId, 'earned', saleId);

export async function addEntry(
  entry: Omit<LoyaltyEntry, 'createdAt' | 'updatedAt'>,
  together?: Together,
): Promise<LoyaltyEntry> {
  const known = await loyaltyEntries.get(entry, entry.id, together);
  if (known) return known;
  const createdAt = new Date().toISOString();
  const written = { ...entry, createdAt, updatedAt: createdAt };
  return (await loyaltyEntries.save([written], together))[0] ?? written;
}

const pointsOf = async (businessId: string, customerId: string, programId?: string, together?: Together) =>
  (await collectedBy(businessId, [customerId], programId, together)).get(customerId) ?? 0;

/**
 * The points that customers have collected: the sum of their entries, the same on every device and in every
 * branch.
 */
export const loyaltyService = {
  async getBalance(businessId: string, customerId: string, _branchId?: string): Promise<LoyaltyBalance> {
    return { customerId, balance: Math.max(0, await pointsOf(businessId, customerId)) };
  },

  async getBalanceMap(businessId: string, customerIds: readonly string[]): Promise<Map<string, number>> {
    const points = await collectedBy(businessId, customerIds);
    return new Map(customerIds.map((id) => [id, Math.max(0, points.get(id) ?? 0)]));
  },

  /**
   * The rule by which points are earned, as the branch has set up its points card; without one, a point for
   * each ₱100.
   */
  async earnRuleOf({ businessId, branchId }: BranchScope, together?: Together): Promise<LoyaltyEarnRule> {
    const programs = await rewardPrograms.find({ businessId, branchId }, {}, together);
    const card = programs.find(({ kind, enabled }) => kind === 'points' && enabled);
    const { spendAmount = 0, pointsEarned = 0 } = card?.configuration ?? {};
    return spendAmount > 0 && pointsEarned > 0
      ? { spendAmount, points: pointsEarned, currency: 'PHP' }
      : DEFAULT_EARN_RULE;
  },

  /** How many times the usual points a day of more points gives; 1 where the branch has none. */
  async promoOf(branch: BranchScope): Promise<number> {
    const card = (await rewardPrograms.find(branch)).find(
      ({ kind, enabled }) => kind === 'points' && enabled,
    );
    return Math.max(1, card?.configuration.bonusMultiplier ?? 1);
  },

  /** Points that the branch keeps no longer, and since how many days that is. */
  async oldPointsOf(branch: BranchScope, customerId: string): Promise<{ points: number; days: number }> {
    const card = (await rewardPrograms.find(branch)).find(
      ({ kind, enabled }) => kind === 'points' && enabled,
    );
    const days = card?.configuration.expirationDays ?? 0;
    if (days <= 0) return { points: 0, days };
    const before = startOfBusinessDay(businessDateIn(-days));
    return { points: await pointsFromBefore(branch.businessId, customerId, before), days };
  },

  /** Newest first: of one customer, or of all. */
  listHistory: (
    { businessId, customerId }: { businessId: string; customerId?: string },
    limit = 200,
  ): Promise<LoyaltyEntry[]> =>
    loyaltyEntries.find(
      { businessId },
      {
        // A return may be too small to cost a point.
        where: customerId ? 'customer = ? AND delta <> 0' : 'delta <> 0',
        params: customerId ? [customerId] : [],
        order: customerId ? 'customer DESC, created_at DESC, id DESC' : 'created_at DESC, id DESC',
        limit,
      },
    ),

  async earnPoints(
    { spendAmount, earnRule = DEFAULT_EARN_RULE, reason = 'Purchase', ...input }: EarnInput,
    given?: Together,
  ): Promise<LoyaltyEntry> {
    // Without a sale the points are a gift, as the cloud sees them too.
    if (!given) await requireRight('membership.manage');
    const pointsDelta = calculateEarnedPoints(spendAmount, earnRule);
    if (pointsDelta === 0) throw new UserActionError('This purchase does not earn loyalty points.');
    const { customerId, transactionId } = input;
    const entry = await addEntry(
      {
        ...input,
        id: transactionId ? earnedIdOf(customerId, transactionId) : newUuid(),
        action: 'earned',
        pointsDelta,
        pointsValue: spendAmount,
        reason,
        ruleSnapshot: { earnRule },
      },
      given,
    );
    requestOperationalSync('loyalty');
    return entry;
  },

  async redeemPoints({ points, redeemRule, ...input }: RedeemInput): Promise<LoyaltyEntry> {
    await requireRight('loyalty.manage');
    if (!(Number.isFinite(points) && points > 0)) {
      throw new UserActionError('Points must be greater than zero.');
    }
    const entry = await within(undefined, async (together) => {
      if ((await pointsOf(input.businessId, input.customerId, undefined, together)) < points) {
        throw new UserActionError('Customer does not have enough loyalty points.');
      }
      return addEntry(
        {
          ...input,
          id: newUuid(),
          action: 'redeemed',
          pointsDelta: -points,
          pointsValue: redeemRule?.discountAmount,
          ruleSnapshot: redeemRule && { redeemRule },
        },
        together,
      );
    });
    requestOperationalSync('loyalty');
    return entry;
  },

  async reverseEntry({
    loyaltyEntryId,
    reason,
    createdBy,
  }: {
    loyaltyEntryId: string;
    reason: string;
    createdBy?: string;
  }): Promise<LoyaltyEntry> {
    const { businessId } = await requireRight('loyalty.manage');
    if (!reason.trim()) throw new UserActionError('Reason is required to reverse loyalty points.');
    const reversal = await within(undefined, async (together) => {
      const entry = await loyaltyEntries.get({ businessId: businessId ?? '' }, loyaltyEntryId, together);
      if (!entry) throw new UserActionError('Loyalty entry was not found.');
      if (entry.pointsDelta < 0) await requireRight('membership.manage');
      if (entry.action === 'reversed') {
        throw new UserActionError('A reversal entry cannot be reversed.');
      }
      const ofEntry = { where: 'reversed = ? AND delta <> 0', params: [loyaltyEntryId] };
      if ((await loyaltyEntries.count(entry, ofEntry, together)) > 0) {
        throw new UserActionError('This loyalty entry has already been reversed.');
      }
      const points = await pointsOf(entry.businessId, entry.customerId, entry.programId, together);
      if (points - entry.pointsDelta < 0) {
        throw new UserActionError('Reversal would make loyalty points negative.');
      }
      return addEntry(reversalOf(entry, reason, createdBy), together);
    });
    requestOperationalSync('loyalty');
    return reversal;
  },
};

export function reversalOf(
  entry: LoyaltyEntry,
  reason: string,
  createdBy?: string,
): Omit<LoyaltyEntry, 'createdAt' | 'updatedAt'> {
  const { businessId, branchId, customerId, programId, transactionId, pointsValue, ruleSnapshot } = entry;
  return {
    id: entryIdOf(customerId, 'reversed', entry.id),
    businessId,
    branchId,
    customerId,
    programId,
    transactionId,
    sourceLoyaltyId: entry.id,
    action: 'reversed',
    pointsDelta: -entry.pointsDelta,
    pointsValue,
    reason,
    ruleSnapshot,
    metadata: { reversedAction: entry.action, originalReason: entry.reason },
    createdBy,
  };
}

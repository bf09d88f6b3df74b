import { loyaltyRewards } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { LoyaltyReward } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';

type Entered = Pick<LoyaltyReward, 'businessId' | 'branchId' | 'rewardType' | 'rewardName' | 'pointsCost'> &
  Partial<Pick<LoyaltyReward, 'id' | 'description' | 'cashValue' | 'referenceId' | 'referenceLabel'>>;

/** Rewards that points buy, whatever cards there are. */
export const loyaltyRewardService = {
  /** The rewards of the whole business and of this branch, the cheapest first. */
  async listRewards(businessId: string, branchId?: string): Promise<LoyaltyReward[]> {
    const where = branchId === undefined ? '1' : "branch_id IN ('', ?)";
    const params = branchId === undefined ? [] : [branchId];
    const rewards = await loyaltyRewards.find({ businessId }, { where, params });
    return rewards.sort((a, b) => a.pointsCost - b.pointsCost || a.rewardName.localeCompare(b.rewardName));
  },

  async saveReward({ id = newUuid(), ...entered }: Entered): Promise<LoyaltyReward> {
    await requireRight('membership.manage');
    const rewardName = entered.rewardName.trim();
    const pointsCost = Math.floor(entered.pointsCost);
    if (!rewardName) throw new UserActionError('Reward name is required.');
    if (!(pointsCost >= 1)) throw new UserActionError('Points cost must be greater than zero.');
    const known = await loyaltyRewards.get(entered, id);
    const now = new Date().toISOString();
    const reward: LoyaltyReward = {
      ...entered,
      id,
      rewardName,
      pointsCost,
      description: entered.description?.trim() || undefined,
      status: known?.status ?? 'active',
      createdAt: known?.createdAt ?? now,
      updatedAt: now,
    };
    const [saved = reward] = await loyaltyRewards.save([reward]);
    requestOperationalSync('loyalty');
    return saved;
  },

  archiveReward: (reward: LoyaltyReward): Promise<LoyaltyReward> => changeStatus(reward, 'archived'),
  restoreReward: (reward: LoyaltyReward): Promise<LoyaltyReward> => changeStatus(reward, 'active'),
};

async function changeStatus(reward: LoyaltyReward, status: LoyaltyReward['status']): Promise<LoyaltyReward> {
  await requireRight('membership.manage');
  const next: LoyaltyReward = { ...reward, status };
  const [saved = next] = await loyaltyRewards.save([next]);
  requestOperationalSync('loyalty');
  return saved;
}

import { useState } from 'react';
import { View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { LoyaltyReward } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { loyaltyRewardService } from '@/apps/korvel/services/customers/loyaltyRewardService';
import { fillText } from '@/platform/values/filledText';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { REWARD_TYPES, RewardDialog } from './RewardDialog';

/** Sets what points buy, whatever cards there are. */
export function RewardsSetup({ branch }: { branch: BranchScope }) {
  const maySetUp = useCan('membership.manage');
  const say = useVisibleText();
  const [opened, setOpened] = useState<LoyaltyReward | 'new'>();
  const { value: rewards } = useLoaded({
    of: branch,
    domains: ['loyalty'],
    load: () => loyaltyRewardService.listRewards(branch.businessId, branch.branchId),
  });
  if (!rewards) return null;
  const add = () => setOpened('new');
  return (
    <KitSectionCard
      title="Rewards for points"
      actionLabel={maySetUp ? 'Add' : undefined}
      onAction={maySetUp ? add : undefined}
    >
      {rewards.length === 0 ? (
        <KitEmptyState
          title="There is nothing to get for points yet."
          action={maySetUp ? { label: 'Add a reward', onPress: add } : undefined}
        />
      ) : null}
      {rewards.map((reward, index) => {
        const isArchived = reward.status === 'archived';
        return (
          <View key={reward.id} style={isArchived && { opacity: 0.55 }}>
            <KitListRow
              translate={false}
              title={reward.rewardName}
              subtitle={reward.referenceLabel || reward.description || say('Available across this branch')}
              right={say(fillText('{count} points', { count: reward.pointsCost.toLocaleString('en-PH') }))}
              chip={
                <KitStatusChip
                  label={
                    isArchived
                      ? 'Archived'
                      : (REWARD_TYPES.find(({ key }) => key === reward.rewardType)?.label ?? 'Service')
                  }
                />
              }
              onPress={maySetUp ? () => setOpened(reward) : undefined}
              last={index === rewards.length - 1}
            />
          </View>
        );
      })}
      {opened ? (
        <RewardDialog
          branch={branch}
          reward={opened === 'new' ? undefined : (rewards.find(({ id }) => id === opened.id) ?? opened)}
          onClose={() => setOpened(undefined)}
        />
      ) : null}
    </KitSectionCard>
  );
}

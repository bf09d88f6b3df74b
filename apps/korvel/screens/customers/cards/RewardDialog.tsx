import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { LoyaltyReward } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { loyaltyRewardService } from '@/apps/korvel/services/customers/loyaltyRewardService';
import { readAmount, writeAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { RewardItemField } from './RewardItemField';

export const REWARD_TYPES = [
  { key: 'item', label: 'Item' },
  { key: 'cash', label: 'Cash discount' },
  { key: 'service', label: 'Service' },
];

export interface RewardDialogProps {
  branch: BranchScope;
  reward?: LoyaltyReward;
  onClose: () => void;
}

const startOf = (reward: LoyaltyReward | undefined) => ({
  rewardName: reward?.rewardName ?? '',
  rewardType: reward?.rewardType ?? ('item' as string),
  pointsCost: String(reward?.pointsCost ?? ''),
  cashValue: reward?.cashValue ? writeAmount(reward.cashValue) : '',
  referenceId: reward?.referenceId ?? '',
  description: reward?.description ?? '',
});

/** Something that customers can have for their points. */
export function RewardDialog({ branch, reward, onClose }: RewardDialogProps) {
  // Saved again after an answer that got lost, it is the same one.
  const [id] = useState(() => reward?.id ?? newUuid());
  const { action, act } = useAction<'archive'>(sayFailure('Reward not archived'));
  const form = useForm({
    start: startOf(reward),
    check: ({ rewardName, rewardType, pointsCost, cashValue, referenceId }) => ({
      rewardName: rewardName.trim() ? undefined : 'Reward name is required.',
      pointsCost: readAmount(pointsCost) >= 1 ? undefined : 'Points cost must be greater than zero.',
      cashValue:
        rewardType !== 'cash' || readAmount(cashValue) > 0 ? undefined : 'Enter how much comes off the bill.',
      referenceId: rewardType === 'cash' || referenceId ? undefined : 'Choose what they get for the points.',
    }),
    latest: () => startOf(reward),
    save: ({ pointsCost, cashValue, rewardType, referenceId, ...texts }) =>
      loyaltyRewardService.saveReward({
        ...(reward ?? branch),
        ...texts,
        id,
        rewardType: rewardType as LoyaltyReward['rewardType'],
        pointsCost: readAmount(pointsCost),
        cashValue: rewardType === 'cash' ? readAmount(cashValue) : undefined,
        referenceId: rewardType === 'cash' ? undefined : referenceId,
      }),
    onSaved: onClose,
    failedTitle: 'Reward not saved',
  });
  const { rewardType, referenceId } = form.values;
  const isActive = reward?.status === 'active';
  return (
    <FormDialog
      form={form}
      title={reward ? 'Edit reward' : 'New reward'}
      onClose={onClose}
      saveLabel="Save reward"
    >
      <TextField
        label="Reward"
        placeholder="e.g. Free coffee"
        autoFocus={!reward}
        {...form.text('rewardName')}
      />
      <AdaptiveOptionSelector label="Reward type" options={REWARD_TYPES} {...form.selection('rewardType')} />
      {rewardType === 'cash' ? (
        <MoneyField label="Pesos off the bill" {...form.text('cashValue')} />
      ) : (
        <RewardItemField
          branch={branch}
          itemId={referenceId}
          onChoose={(item) => form.change({ referenceId: item })}
          error={form.errors.referenceId}
        />
      )}
      <TextField label="Points that it costs" inputMode="numeric" {...form.text('pointsCost')} />
      <TextField label="Details (optional)" {...form.text('description')} />
      {reward ? (
        <KitButton
          tone="quiet"
          label={isActive ? 'Archive' : 'Offer it again'}
          busy={action !== null}
          onPress={() =>
            act('archive', async () => {
              await (isActive
                ? loyaltyRewardService.archiveReward(reward)
                : loyaltyRewardService.restoreReward(reward));
              onClose();
            })
          }
        />
      ) : null}
    </FormDialog>
  );
}

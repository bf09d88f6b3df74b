import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { LoyaltyReward } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { loyaltyRewardService } from '@/apps/korvel/services/customers/loyaltyRewardService';
import { readAmount } from '@/platform/values/money';
import { TextField } from '@/ui/forms/TextField';

export interface RewardDialogProps {
  branch: BranchScope;
  reward?: LoyaltyReward;
  onClose: () => void;
}

/** Something that customers can have for their points. */
export function RewardDialog({ branch, reward, onClose }: RewardDialogProps) {
  const form = useForm({
    start: {
      rewardName: reward?.rewardName ?? '',
      pointsCost: String(reward?.pointsCost ?? ''),
      description: reward?.description ?? '',
    },
    check: ({ rewardName, pointsCost }) => ({
      rewardName: rewardName.trim() ? undefined : 'Reward name is required.',
      pointsCost: readAmount(pointsCost) >= 1 ? undefined : 'Points cost must be greater than zero.',
    }),
    save: ({ pointsCost, ...texts }) =>
      loyaltyRewardService.saveReward({
        ...(reward ?? { ...branch, rewardType: 'item' }),
        ...texts,
        pointsCost: readAmount(pointsCost),
      }),
    onSaved: onClose,
    failedTitle: 'The reward was not saved',
  });
  return (
    <FormDialog
      form={form}
      title={reward ? 'Edit reward' : 'New reward'}
      onClose={onClose}
      alwaysFloating
      preferredHeight={430}
      saveLabel="Save reward"
    >
      <TextField label="Reward" placeholder="e.g. Free coffee" autoFocus {...form.text('rewardName')} />
      <TextField label="Points that it costs" inputMode="numeric" {...form.text('pointsCost')} />
      <TextField label="Details (optional)" {...form.text('description')} />
    </FormDialog>
  );
}

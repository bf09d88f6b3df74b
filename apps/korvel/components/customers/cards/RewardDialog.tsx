import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { LoyaltyReward } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { loyaltyRewardService } from '@/apps/korvel/services/customers/loyaltyRewardService';
import { readAmount } from '@/apps/korvel/services/pos/payments/cashTender';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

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
    <KeyboardSafeFormModal
      visible
      title={reward ? 'Edit reward' : 'New reward'}
      onClose={() => form.leave(onClose)}
      alwaysFloating
      maxWidth={460}
      preferredHeight={430}
      footer={
        <KitButton label="Save reward" onPress={form.submit} busy={form.isSaving} style={styles.grow} />
      }
    >
      <View style={styles.fields}>
        <TextField label="Reward" placeholder="e.g. Free coffee" autoFocus {...form.text('rewardName')} />
        <TextField label="Points that it costs" inputMode="numeric" {...form.text('pointsCost')} />
        <TextField label="Details (optional)" {...form.text('description')} />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({ fields: { gap: spacing.md }, grow: { flex: 1 } });

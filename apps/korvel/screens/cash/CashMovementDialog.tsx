import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { CashDrawer } from '@/apps/korvel/offline/cash/records';
import { recordCashMovement } from '@/apps/korvel/services/cash/cashMovements';
import { readAmount } from '@/apps/korvel/services/pos/payments/cashTender';
import { roundMoney } from '@/platform/money';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

export interface CashMovementDialogProps {
  kind: 'in' | 'out';
  drawer: CashDrawer;
  onClose: () => void;
}

/** Cash that goes into the drawer or out of it without a sale. */
export function CashMovementDialog({ kind, drawer, onClose }: CashMovementDialogProps) {
  const isIn = kind === 'in';
  const form = useForm({
    start: { amount: '', remarks: '' },
    check: ({ amount, remarks }) => ({
      amount: roundMoney(readAmount(amount)) > 0 ? undefined : 'Enter an amount above zero.',
      remarks: remarks.trim() ? undefined : 'Say what the cash was for.',
    }),
    // Stored once it answers: whatever comes after, a second press books nothing twice.
    save: ({ amount, remarks }) => recordCashMovement(drawer, kind, { amount: readAmount(amount), remarks }),
    onSaved: onClose,
    failedTitle: 'Cash movement not saved',
  });
  return (
    <KeyboardSafeFormModal
      visible
      title={isIn ? 'Cash In' : 'Cash Out'}
      subtitle="Saved to this drawer and remittance history immediately."
      onClose={() => form.leave(onClose)}
      alwaysFloating
      maxWidth={460}
      preferredHeight={400}
      footer={
        <KitButton
          label={isIn ? 'Save Cash In' : 'Save Cash Out'}
          onPress={form.submit}
          busy={form.isSaving}
          style={styles.grow}
        />
      }
    >
      <View style={styles.fields}>
        <TextField label="Amount" placeholder="0.00" autoFocus {...form.text('amount')} inputMode="decimal" />
        <TextField
          label="Reason / remarks"
          placeholder={isIn ? 'e.g. Added change fund' : 'e.g. Petty cash purchase'}
          {...form.text('remarks')}
        />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({ fields: { gap: spacing.md }, grow: { flex: 1 } });

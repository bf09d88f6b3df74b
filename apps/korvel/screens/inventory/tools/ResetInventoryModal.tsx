import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { countLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { resetInventory } from '@/apps/korvel/services/inventory/deleteGoods';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { hasVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';

const blank = { pin: '', ownerPin: '', confirmation: '' };

const check = ({ pin, confirmation }: typeof blank): FormErrors<typeof blank> => ({
  ...(!isPin(pin) && { pin: 'PIN must be 4-6 digits.' }),
  ...(confirmation.trim().toUpperCase() !== 'RESET' && {
    confirmation: 'Type RESET to confirm permanent deletion.',
  }),
});

export interface ResetInventoryModalProps {
  scope: BranchScope;
  /** Told in a sentence what is gone, before the form closes. */
  onReset: (news: string) => void;
  onClose: () => void;
}

/** Begins a branch anew: nobody gets here by a slip. */
export function ResetInventoryModal({ scope, onReset, onClose }: ResetInventoryModalProps) {
  const { value: counts } = useLoaded({
    of: scope,
    load: async () => ({
      products: await countLocalProducts(scope),
      movements: await stockMovements.count(scope),
      hasOwnerPin: await hasVoidPin(scope),
    }),
  });
  const form = useForm({
    start: blank,
    check: (values) => ({
      ...check(values),
      ...(counts?.hasOwnerPin && !isPin(values.ownerPin) && { ownerPin: 'Enter the Owner PIN.' }),
    }),
    async save({ pin: resetPin, ownerPin }) {
      const { deletedProducts } = await resetInventory(scope, { resetPin, ownerPin });
      onReset(fillText('Inventory reset complete. Products deleted: {count}', { count: deletedProducts }));
    },
    failedTitle: 'Inventory was not reset',
    onSaved: onClose,
  });
  return (
    <KeyboardSafeFormModal
      visible
      title="Reset Inventory Permanently"
      preferredHeight="content"
      onClose={() => !form.isSaving && onClose()}
      maxWidth={480}
      footer={
        <KitButton tone="danger" label="Delete Everything" busy={form.isSaving} onPress={form.submit} />
      }
    >
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      {counts ? (
        <AppText>
          {fillText('Products: {products}. Stock movements: {movements}. All of them are deleted.', {
            products: counts.products,
            movements: counts.movements,
          })}
        </AppText>
      ) : null}
      <AppText style={{ color: colors.danger }}>
        This cannot be undone. Use only when cleaning up test data or starting a branch inventory from zero.
      </AppText>
      <TextField
        label="Manager inventory reset PIN"
        placeholder="Enter reset PIN"
        inputMode="numeric"
        secureTextEntry
        maxLength={6}
        autoComplete="off"
        {...form.text('pin')}
      />
      {counts?.hasOwnerPin ? (
        <TextField
          label="Owner PIN"
          inputMode="numeric"
          secureTextEntry
          maxLength={6}
          autoComplete="off"
          {...form.text('ownerPin')}
        />
      ) : null}
      <TextField
        label="Type RESET to confirm"
        autoCapitalize="characters"
        autoCorrect={false}
        {...form.text('confirmation')}
      />
    </KeyboardSafeFormModal>
  );
}

import { View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { StockAlertMode } from '@/apps/korvel/offline/inventory/stockAlertRecords';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { updateLowStockAlert } from '@/apps/korvel/services/inventory/stockCommands';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

const modes = [
  { key: 'fixed_quantity', label: 'Quantity' },
  { key: 'percentage', label: 'Percentage' },
] as const;

interface Values {
  mode: StockAlertMode;
  value: string;
}

function check({ mode, value }: Values): FormErrors<Values> {
  const typed = readOptionalNumber(value) ?? Number.NaN;
  if (mode === 'percentage') {
    return typed >= 0 && typed <= 100 ? {} : { value: 'Enter a percentage from 0 to 100.' };
  }
  return typed >= 0 ? {} : { value: 'Enter a quantity of 0 or more.' };
}

/** Asks from which stock on the owner wants to hear of an item. */
export function StockAlertForm({ item }: { item: InventoryRow }) {
  const form = useForm<Values>({
    start: { mode: item.lowStockAlertMode, value: String(item.lowStockAlertValue) },
    check,
    save: ({ mode, value }) => updateLowStockAlert(item, { mode, value: readOptionalNumber(value) ?? 0 }),
    failedTitle: 'Low-stock alert was not saved',
  });
  const isPercentage = form.values.mode === 'percentage';
  return (
    <View style={{ gap: spacing.md }}>
      <SegmentedChoice
        name="Low-stock alert"
        choices={modes}
        chosen={form.values.mode}
        onChoose={(mode) => form.change({ mode })}
      />
      <TextField
        label={isPercentage ? 'Alert at this part of the highest stock' : 'Alert at this stock or below'}
        inputMode="decimal"
        right={
          <AppText translate={false} muted>
            {isPercentage ? '%' : item.unit}
          </AppText>
        }
        {...form.text('value')}
        onSubmitEditing={form.submit}
      />
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      <KitButton
        compact
        tone="secondary"
        label="Save alert"
        busy={form.isSaving}
        disabled={!form.isChanged}
        onPress={form.submit}
      />
    </View>
  );
}

import { useState } from 'react';
import { View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { InventoryRow, MovementType } from '@/apps/korvel/offline/inventory/types';
import { formatQuantity } from '@/apps/korvel/screens/inventory/stockWords';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { changeStock, countStock } from '@/apps/korvel/services/inventory/stockCommands';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, spacing } from '@/ui/tokens';

type Mode = 'receive' | 'adjust' | 'count';

const modes = [
  { key: 'receive', label: 'Receive' },
  { key: 'adjust', label: 'Adjust' },
  { key: 'count', label: 'Count' },
] as const;

/** The reason says whether stock is added or removed: nobody has to think of a sign. */
const adjustReasons = [
  { key: 'damaged', label: 'Damaged / Lost', sign: -1 },
  { key: 'expired', label: 'Expired', sign: -1 },
  { key: 'supplier_return', label: 'Supplier Return', sign: 1 },
  { key: 'adjustment', label: 'Manual Adjustment', sign: 1 },
] as const satisfies ReadonlyArray<{ key: MovementType; label: string; sign: 1 | -1 }>;

type AdjustReason = (typeof adjustReasons)[number]['key'];

const blank = { quantity: '', expiryDate: '', reason: '' };

const submitLabels = { receive: 'Receive Stock', adjust: 'Adjust Stock', count: 'Save Count' };

/** Goods that came in, went bad, or were counted: one change of the stock of one item. */
export function ChangeStock({ item }: { item: InventoryRow }) {
  const [mode, setMode] = useState<Mode>('receive');
  const [why, setWhy] = useState<AdjustReason>('damaged');
  const adjusting = adjustReasons.find(({ key }) => key === why) ?? adjustReasons[0];

  const check = ({ quantity }: typeof blank): FormErrors<typeof blank> => {
    const typed = readOptionalNumber(quantity) ?? Number.NaN;
    // An empty shelf is a count, too.
    const isRight = mode === 'count' ? typed >= 0 : typed > 0;
    return isRight
      ? {}
      : { quantity: mode === 'count' ? 'Enter what you counted.' : 'Enter a quantity greater than 0.' };
  };
  const form = useForm({
    start: blank,
    check,
    async save({ quantity, expiryDate, reason }) {
      const typed = readOptionalNumber(quantity) ?? 0;
      const words = reason.trim();
      if (mode === 'count') return countStock(item, typed, words || 'Stock count');
      if (mode === 'receive') {
        const type = 'purchase';
        return changeStock(item, {
          type,
          quantityDelta: typed,
          expiryDate,
          reason: words || 'Stock received',
        });
      }
      const { key: type, sign, label } = adjusting;
      return changeStock(item, { type, quantityDelta: sign * typed, reason: words || label });
    },
    failedTitle: 'Stock was not changed',
    onSaved: () => begin(),
  });

  const begin = (): void => form.restart(blank);

  const counted = readOptionalNumber(form.values.quantity);
  const isFirst = item.status === 'not_counted';
  const difference =
    mode === 'count' && !isFirst && counted !== undefined && counted >= 0 ? counted - item.currentStock : 0;

  function choose(next: Mode) {
    form.restart({ ...form.values, quantity: '', expiryDate: '' });
    setMode(next);
  }

  return (
    <View style={{ gap: spacing.md }}>
      <SegmentedChoice name="Change stock" choices={modes} chosen={mode} onChoose={choose} />
      {mode === 'adjust' ? (
        <AdaptiveOptionSelector
          accessibilityLabel="Reason"
          options={adjustReasons}
          selectedKey={why}
          onSelect={(key) => setWhy(key as AdjustReason)}
        />
      ) : null}
      <TextField
        label={
          mode === 'receive'
            ? 'Quantity to add'
            : mode === 'count'
              ? 'Actual count'
              : adjusting.sign > 0
                ? 'Quantity (add)'
                : 'Quantity (remove)'
        }
        placeholder="0"
        inputMode="decimal"
        right={
          <AppText translate={false} muted>
            {item.unit}
          </AppText>
        }
        {...form.text('quantity')}
        onSubmitEditing={form.submit}
      />
      {difference !== 0 ? (
        <AppText
          aria-live="polite"
          style={{
            color: difference > 0 ? colors.success : colors.danger,
            fontWeight: fontWeight.semibold,
          }}
        >
          {fillText('Difference: {difference}', {
            difference: `${difference > 0 ? '+' : ''}${formatQuantity(difference)} ${countedUnit(difference, item.unit)}`,
          })}
        </AppText>
      ) : null}
      {mode === 'receive' ? (
        <DateInput
          label="Expiry date"
          value={form.values.expiryDate}
          onChange={(expiryDate) => form.change({ expiryDate })}
          placeholder="If it has one"
        />
      ) : null}
      <TextField
        label="Reason"
        placeholder={mode === 'receive' ? 'e.g. Delivered by supplier' : 'e.g. Broken packaging'}
        {...form.text('reason')}
      />
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      <KitButton label={submitLabels[mode]} busy={form.isSaving} onPress={form.submit} />
    </View>
  );
}

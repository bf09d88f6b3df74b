import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { readNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPrice, plainPrice } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';

const PERCENTAGES = [10, 15, 20, 25, 30];

export interface MarkupToolsProps {
  /** The cost of one base unit. */
  cost: number | undefined;
  onPrice: (price: string) => void;
  disabled?: boolean;
}

/** Sets a price from what the product costs. */
export function MarkupTools({ cost, onPrice, disabled }: MarkupToolsProps) {
  const [amount, setAmount] = useState('');
  const hasCost = cost !== undefined && cost > 0;
  const set = (price: number) => onPrice(plainPrice(price));

  function addAmount() {
    const added = readNumber(amount);
    if (!hasCost) return undefined;
    if (!(added >= 0)) return notify('Check fixed markup', 'Enter a fixed amount like 5 or 12.50.');
    return set(cost + added);
  }
  if (!hasCost) {
    return (
      <AppText muted variant="caption">
        Enter the item cost first, then choose a markup preset.
      </AppText>
    );
  }
  return (
    <View style={atoms.gapXs}>
      <AppText muted variant="caption">
        {fillText('Set the price from the cost of {cost}', { cost: formatPrice(cost) })}
      </AppText>
      <View style={atoms.lineWrap}>
        {PERCENTAGES.map((percent) => (
          <KitButton
            key={percent}
            compact
            tone="secondary"
            label={`+${percent}%`}
            disabled={disabled}
            onPress={() => set(cost * (1 + percent / 100))}
          />
        ))}
        <View style={styles.amount}>
          <TextField
            aria-label="Fixed markup"
            placeholder="+ ₱"
            value={amount}
            onChangeText={setAmount}
            inputMode="decimal"
            onSubmitEditing={addAmount}
            disabled={disabled}
          />
        </View>
        <KitButton compact tone="secondary" label="Add" disabled={disabled} onPress={addAmount} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  amount: { width: 84 },
});

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PlenboDiscount } from '@/apps/korvel/offline/orders/quotations/quotation';
import { discountOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { readDiscount } from '@/apps/korvel/services/quotations/draftEdits';
import { formatPeso, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface DiscountFieldsProps {
  label: string;
  /** Says what the discount is taken off, for whoever hears the screen. Absent: the label does. */
  name?: string;
  base: number;
  discount: PlenboDiscount;
  onChange: (discount: PlenboDiscount) => void;
}

const TYPES = [
  { type: 'fixed', label: '₱ Fixed' },
  { type: 'percent', label: '% Percent' },
] as const;

/** Pesos or percent, and what they come to. */
export function DiscountFields({ label, name = label, base, discount, onChange }: DiscountFieldsProps) {
  const { type = 'fixed', value } = discount;
  const [typed, setTyped] = useState<string>();
  const shown = value > 0 ? writeAmount(value) : '';
  return (
    <View style={atoms.gapSm}>
      <View style={atoms.row}>
        {TYPES.map((each) => (
          <Tappable
            key={each.type}
            {...markChosen(each.type === type)}
            onPress={() => {
              setTyped(undefined);
              onChange(readDiscount(each.type, shown));
            }}
            style={[styles.type, each.type === type && atoms.chosen]}
          >
            <AppText style={atoms.semibold}>{each.label}</AppText>
          </Tappable>
        ))}
      </View>
      <View style={[atoms.row, styles.field]}>
        <View style={atoms.fill}>
          <TextField
            label={label}
            accessibilityLabel={name}
            inputMode="decimal"
            placeholder="0"
            selectTextOnFocus
            value={typed ?? shown}
            onChangeText={(text) => {
              setTyped(text);
              onChange(readDiscount(type, text));
            }}
            onBlur={() => setTyped(undefined)}
          />
        </View>
        <AppText
          translate={false}
          style={styles.amount}
        >{`− ${formatPeso(discountOf(base, { type, value }))}`}</AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  type: {
    flex: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    paddingHorizontal: spacing.sm,
  },
  field: { alignItems: 'flex-end' },
  amount: {
    paddingBottom: 14,
    fontWeight: fontWeight.semibold,
    fontVariant: ['tabular-nums'],
  },
});

import { StyleSheet, View } from 'react-native';
import { CHARGED_AGAIN, isChargedAgain } from '@/apps/korvel/offline/sales/chargedAgain';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField, type TextFieldProps } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export const VOID_REASONS = [
  'Wrong item',
  'Customer request',
  'Duplicate transaction',
  'Price error',
  'Test transaction',
  'Out of stock',
  'Damaged goods',
];

export const voidReasonsOf = (sales: readonly SaleTransaction[]): readonly string[] => [
  ...VOID_REASONS,
  ...CHARGED_AGAIN.filter((reason) => sales.every((sale) => isChargedAgain(sale, reason))),
];

interface VoidReasonProps extends TextFieldProps {
  reasons: readonly string[];
  value: string;
  onChangeText: (reason: string) => void;
}

/** The usual reasons are a press each, any other is typed. */
export function VoidReason({ reasons, value, onChangeText, ...field }: VoidReasonProps) {
  const say = useVisibleText();
  return (
    <View style={atoms.gapSm}>
      <AppText style={atoms.semibold}>Select a reason</AppText>
      <View style={atoms.wrap}>
        {reasons.map((reason) => (
          <Tappable
            key={reason}
            {...markChosen(reason === value)}
            onPress={() => onChangeText(reason)}
            style={[styles.chip, reason === value && styles.chosen]}
          >
            <AppText style={[styles.text, reason === value && atoms.onBrand]}>{reason}</AppText>
          </Tappable>
        ))}
      </View>
      <TextField
        multiline
        aria-label="Void reason"
        placeholder="Or type a custom reason…"
        {...field}
        value={say(value)}
        onChangeText={onChangeText}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  chip: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
  chosen: { borderColor: colors.danger, backgroundColor: colors.danger },
  text: { fontWeight: fontWeight.medium },
});

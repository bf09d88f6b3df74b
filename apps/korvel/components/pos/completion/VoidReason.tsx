import { View } from 'react-native';
import { CHARGED_AGAIN, isChargedAgain } from '@/apps/korvel/offline/sales/chargedAgain';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { atoms } from '@/ui/atoms';
import { ChoiceChips } from '@/ui/forms/ChoiceChips';
import { TextField, type TextFieldProps } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';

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
      <ChoiceChips label="Select a reason" options={reasons} chosen={value} onChoose={onChangeText} />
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

import { StyleSheet, View } from 'react-native';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';

export interface AmountRowProps {
  label: string;
  amount: number;
  /** Marks what is taken off, or what is the sum. */
  tone?: 'less' | 'total';
  /** Kept from whoever counts the cash. */
  isHidden?: boolean;
  /** Names that a business gave: shown as they are. */
  translate?: boolean;
}

export const HIDDEN_AMOUNT = '••••••';

export function AmountRow({ label, amount, tone, isHidden = false, translate = true }: AmountRowProps) {
  const isTotal = tone === 'total';
  const sign = tone === 'less' && (isHidden || amount !== 0) ? '−' : '';
  return (
    <View style={[styles.row, isTotal && styles.totalRow]}>
      <AppText
        translate={translate}
        numberOfLines={2}
        style={[styles.label, isTotal && styles.total]}
        muted={!isTotal}
      >
        {label}
      </AppText>
      <AppText translate={false} style={[styles.amount, isTotal && styles.total]}>
        {`${sign}${isHidden ? HIDDEN_AMOUNT : formatPeso(amount)}`}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: spacing.md },
  totalRow: { borderTopWidth: 1, borderTopColor: colors.border, paddingTop: spacing.sm, marginTop: 2 },
  label: { flexShrink: 1 },
  /** Beside a long name it would break behind its sign. */
  amount: { flexShrink: 0, fontWeight: fontWeight.medium, fontVariant: ['tabular-nums'] },
  total: { fontSize: fontSize.title, lineHeight: 24, fontWeight: fontWeight.bold },
});

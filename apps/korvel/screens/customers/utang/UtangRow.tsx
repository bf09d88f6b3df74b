import { StyleSheet, View } from 'react-native';
import { DebtLines } from '@/apps/korvel/screens/customers/debts/DebtLines';
import type { Debtor } from '@/apps/korvel/services/customers/debtors';
import { utangDebtPart } from '@/apps/korvel/services/customers/utangDebtPart';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { balanceOf, dueChipOfDebtor } from './utangViews';

/** Readable on white. */
const INKS = {
  danger: '#B91C1C',
  warning: '#9A5200',
  success: '#0B7A43',
  info: '#1D4FC7',
  neutral: colors.textMuted,
};

/** Who owes, since when, how much, and what for where it is not utang alone. */
export function UtangRow({ debtor, showsLimit = false }: { debtor: Debtor; showsLimit?: boolean }) {
  const { customerName, debts, account } = debtor;
  const { label, tone = 'neutral' } = dueChipOfDebtor(debtor);
  return (
    <View style={styles.row}>
      <KitNameMark name={customerName} size={40} />
      <View style={atoms.words}>
        <AppText translate={false} numberOfLines={2} style={styles.name}>
          {customerName}
        </AppText>
        <AppText numberOfLines={2} style={[styles.state, { color: INKS[tone] }]}>
          {label}
        </AppText>
        {debts.some(({ part }) => part !== utangDebtPart) ? <DebtLines debts={debts} /> : null}
      </View>
      <View style={styles.sum}>
        <AppText translate={false} style={[styles.amount, showsLimit && styles.large]}>
          {formatPeso(balanceOf(debtor))}
        </AppText>
        {showsLimit && account ? (
          <AppText muted variant="caption">
            {fillText('limit {amount}', { amount: formatPeso(account.creditLimit) })}
          </AppText>
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm + 2, minHeight: 64, paddingVertical: 8 },
  name: { fontSize: fontSize.bodyLarge, lineHeight: 19, fontWeight: fontWeight.semibold },
  state: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  sum: { alignItems: 'flex-end' },
  amount: { fontSize: fontSize.subtitle, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  large: { fontSize: fontSize.title, lineHeight: 22 },
});

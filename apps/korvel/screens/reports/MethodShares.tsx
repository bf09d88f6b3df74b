import { StyleSheet, View } from 'react-native';
import { PAYMENT_ROWS } from '@/apps/korvel/services/reports/paymentRows';
import { receiptsTable } from '@/apps/korvel/services/reports/reportTables';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, paymentMethodColors, radii, spacing } from '@/ui/tokens';
import type { ReportTabProps } from './reportTabs';

/** How people paid: one bar for all of it, and a line for each way that was used. */
export function MethodShares({ branch, period, report, onOpen }: ReportTabProps) {
  const { salesByMethod } = report.sales;
  const rows = PAYMENT_ROWS.map(({ key, label }) => ({
    key,
    label,
    amount: salesByMethod[key],
    color: paymentMethodColors[key].primary,
  })).filter(({ amount }) => amount !== 0);
  const total = roundMoney(rows.reduce((sum, { amount }) => sum + amount, 0));
  if (rows.length === 0) return <AppText muted>No payments</AppText>;
  return (
    <View style={atoms.gapSm}>
      <View aria-hidden style={styles.bar}>
        {rows.map(({ key, amount, color }) => (
          <View
            key={key}
            style={{ flexGrow: Math.max(0, amount), flexBasis: 0, minWidth: 4, backgroundColor: color }}
          />
        ))}
      </View>
      {rows.map(({ key, label, amount, color }) => (
        <Tappable
          key={key}
          // Sales without a row of their own may be paid in several ways.
          disabled={key === 'others'}
          onPress={() => onOpen(receiptsTable(branch, period, label, `paid:${key}`))}
          hoveredStyle={atoms.softer}
          style={styles.row}
        >
          <View style={[styles.dot, { backgroundColor: color }]} />
          <AppText numberOfLines={1} style={styles.name}>
            {label}
          </AppText>
          <AppText translate={false} style={styles.share}>
            {`${total > 0 ? Math.round((amount / total) * 100) : 0}%`}
          </AppText>
          <AppText translate={false} style={styles.amount}>
            {formatPeso(amount)}
          </AppText>
        </Tappable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: 2, height: 10, borderRadius: radii.pill, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: 44,
    borderRadius: radii.sm,
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
  name: { flex: 1, minWidth: 0, fontWeight: fontWeight.semibold },
  share: { width: 42, color: colors.textMuted, textAlign: 'right', fontVariant: ['tabular-nums'] },
  amount: {
    minWidth: 96,
    textAlign: 'right',
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
});

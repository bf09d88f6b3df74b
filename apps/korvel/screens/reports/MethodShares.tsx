import { StyleSheet, View } from 'react-native';
import { PAYMENT_ROWS } from '@/apps/korvel/services/reports/paymentRows';
import { receiptsTable } from '@/apps/korvel/services/reports/reportTables';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, paymentMethodColors, radii, spacing } from '@/ui/tokens';
import type { ReportTabProps } from './reportTabs';

/**
 * How people paid: one bar for all of it, and a line for each way that was used. What went back is in none of
 * them, and has a line of its own that says by which it did.
 */
export function MethodShares({ branch, period, report, onOpen }: ReportTabProps) {
  const { salesByMethod, refundsByMethod, refundAmount } = report.sales;
  const refunds = PAYMENT_ROWS.filter(({ key }) => refundsByMethod[key] !== 0);
  const rows = PAYMENT_ROWS.map(({ key, label }) => ({
    key,
    label,
    amount: salesByMethod[key],
    color: paymentMethodColors[key].primary,
  })).filter(({ amount }) => amount !== 0);
  const total = roundMoney(rows.reduce((sum, { amount }) => sum + amount, 0));
  if (rows.length + refunds.length === 0) return <AppText muted>No payments</AppText>;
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
          <AppText numberOfLines={1} style={[styles.name, styles.label]}>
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
      {refunds.length > 0 ? (
        <Tappable
          onPress={() => onOpen(receiptsTable(branch, period, 'Refunds', 'refunds'))}
          hoveredStyle={atoms.softer}
          style={styles.row}
        >
          <View style={styles.dot} />
          <View style={styles.name}>
            <AppText style={styles.label}>Refunds</AppText>
            {refunds.map(({ key, label }) => (
              <View key={key} style={styles.back}>
                <AppText muted variant="caption">
                  {label}
                </AppText>
                <AppText muted translate={false} variant="caption">
                  {formatPeso(refundsByMethod[key])}
                </AppText>
              </View>
            ))}
          </View>
          <AppText translate={false} style={styles.amount}>
            {formatPeso(-refundAmount)}
          </AppText>
        </Tappable>
      ) : null}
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
  name: { flex: 1, minWidth: 0 },
  label: { fontWeight: fontWeight.semibold },
  back: { flexDirection: 'row', gap: spacing.xs },
  share: { width: 42, color: colors.textMuted, textAlign: 'right', fontVariant: ['tabular-nums'] },
  amount: {
    minWidth: 96,
    textAlign: 'right',
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
});

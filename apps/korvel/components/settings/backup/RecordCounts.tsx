/*
 * Shows how many records a backup holds, kind by kind. `countedKinds` goes through the fixed list
 * of labels rather than through the counts, so the order on screen is that of the list, and a kind
 * without a label is not shown. Where nothing is left to show, one sentence takes the place of the
 * numbers.
 */
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { fontWeight, spacing } from '@/ui/tokens';

/** The kinds of record that people look for in a backup. */
const LABELS: ReadonlyArray<readonly [kind: string, label: string]> = [
  ['sales', 'Transactions'],
  ['products', 'Products'],
  ['stock_movements', 'Inventory movements'],
  ['customers', 'Customers'],
  ['orders', 'Orders'],
  ['receipts', 'Receipts'],
  ['expenses', 'Expenses'],
  ['bills', 'Bills'],
  ['pay_records', 'Payroll records'],
  ['employees', 'Employees'],
  ['purchase_orders', 'Purchase orders'],
  ['pay_charges', 'Loans'],
  ['credit_accounts', 'Credit accounts'],
  ['cash_shifts', 'Cashbox records'],
  ['remittances', 'Remittances'],
  ['attendance_entries', 'Attendance records'],
];

/** Kinds without a record are left out. */
export const countedKinds = (counts: Readonly<Record<string, number>>) =>
  LABELS.flatMap(([kind, label]) => {
    // A kind missing from the counts is treated as 0. So { sales: 1234, products: 0 } gives a
    // single entry, 'Transactions' with '1,234'.
    const count = counts[kind] ?? 0;
    return count > 0 ? [{ kind, label, count: count.toLocaleString('en-PH') }] : [];
  });

interface RecordCountsProps {
  counts: Readonly<Record<string, number>>;
  /** Said where there is no record at all. */
  none?: string;
}

export function RecordCounts({ counts, none = 'Settings only, no records.' }: RecordCountsProps) {
  // Empty also when the counts hold only kinds that have no label; `none` is shown then too.
  const found = countedKinds(counts);
  return (
    <View style={styles.counts}>
      {found.map(({ kind, label, count }) => (
        <View key={kind} style={styles.count}>
          <AppText translate={false} style={styles.number}>
            {count}
          </AppText>
          <AppText muted variant="caption">
            {label}
          </AppText>
        </View>
      ))}
      {found.length === 0 ? <AppText muted>{none}</AppText> : null}
    </View>
  );
}

/**
 * Each count asks for half the width, within 130 and 220. In 300 points two stand side by side, in
 * 240 only one fits, and in 700 there is room for three.
 */
const styles = StyleSheet.create({
  counts: { flexDirection: 'row', flexWrap: 'wrap', rowGap: spacing.md },
  count: { width: '50%', minWidth: 130, flexGrow: 1, maxWidth: 220 },
  number: { fontSize: 18, lineHeight: 24, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});

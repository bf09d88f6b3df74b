import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors, fontWeight, spacing } from '@/ui/tokens';

const CARDS = [
  {
    title: 'Pag-IBIG / HDMF — Housing Fund',
    rows: [
      ['Employee earning ≤ ₱1,500/mo', '1% of salary'],
      ['Employee earning > ₱1,500/mo', '2% of salary basis'],
      ['Employer contribution', '2% of salary basis'],
      ['Salary basis cap used', '₱10,000'],
    ],
    note: 'Calculator caps employee and employer estimate at ₱200/month each. Voluntary contributions above the mandatory amount may be allowed.',
  },
  {
    title: 'Withholding Tax on Compensation',
    rows: [
      ['Annual taxable income ≤ ₱250,000', '0% (tax exempt)'],
      ['₱250,001 – ₱400,000', '15% on excess over ₱250k'],
      ['₱400,001 – ₱800,000', '₱22,500 + 20% on excess'],
      ['₱800,001 – ₱2,000,000', '₱102,500 + 25% on excess'],
    ],
    note: 'Per TRAIN Law (RA 10963). Minimum wage earners are exempt. Use BIR Tax Table for exact monthly amounts.',
  },
] as const;

/** Lists what the state takes, to look up. */
export const ContributionGuide = () =>
  CARDS.map(({ title, rows, note }) => (
    <KitSectionCard key={title} title={title}>
      {rows.map(([label, value]) => (
        <View key={label} style={styles.row}>
          <AppText style={atoms.fill}>{label}</AppText>
          <AppText style={styles.value}>{value}</AppText>
        </View>
      ))}
      <AppText muted style={styles.note}>
        {note}
      </AppText>
    </KitSectionCard>
  ));

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: spacing.md,
    paddingVertical: 6,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  value: { flexShrink: 1, textAlign: 'right', fontWeight: fontWeight.semibold },
  note: { paddingTop: spacing.sm },
});

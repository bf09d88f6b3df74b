import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { percentOf, Ring } from '@/apps/korvel/components/charts/Ring';
import { HIDDEN_AMOUNT } from '@/apps/korvel/components/pos/AmountRow';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import type { HomeFigures, TodaySales } from '@/apps/korvel/services/dashboard/homeFigures';
import { DAY_PARTS, writtenAs } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { shortDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { breakpoints, colors, fontWeight, spacing } from '@/ui/tokens';
import { HomeCard } from './HomeCard';
import { OTHER, salesMixOf } from './salesMix';

const longDay = writtenAs({ ...DAY_PARTS, weekday: 'long', month: 'long' });

function countOf({ count, refunds, isDateDoubtful }: TodaySales): string {
  if (isDateDoubtful) return 'Is this date right?';
  if (count === 0 && refunds === 0) return 'No sales yet today';
  const sold = count === 1 ? '1 sale' : fillText('{count} sales', { count });
  if (refunds === 0) return sold;
  const amount = formatPeso(refunds);
  return count === 1
    ? fillText('1 sale, less {amount} refunded', { amount })
    : fillText('{count} sales, less {amount} refunded', { count, amount });
}

export interface SalesCardProps {
  sales: TodaySales | undefined;
  /** In which ways customers pay here: the division has its room before the first sale of the day. */
  ways: HomeFigures['waysPaid'];
  /** The trade's name for the division of its sales. */
  name: string;
}

/** Shows what the shop has earned today, and how it was paid. */
export function SalesCard({ sales, ways = [], name }: SalesCardProps) {
  const isHidden = sales?.total === undefined;
  const parts = salesMixOf(sales?.byMethod ?? {}).filter(({ value }) => value > 0);
  const today = useBusinessDay();
  const textOf = useKeyedText();
  const all = parts.reduce((sum, { value }) => sum + value, 0);
  // All of it in cash is no division. Where customers pay in several ways, its ring has its place before the first sale.
  const isDivided = parts.length > 1 || ways.length > 1;
  // There the lines stand beside the ring, so that the till's tile is on the first screen.
  const isPhone = useWindowDimensions().width < breakpoints.mobile;
  const when = (
    <View>
      <AppText muted>{isPhone ? shortDayText(today) : longDay(today)}</AppText>
      <AppText style={atoms.semibold}>{sales ? countOf(sales) : 'Checking…'}</AppText>
    </View>
  );
  return (
    <HomeCard
      title="Sales today"
      route="/korvel/transactions"
      detail={
        // As high before the day's figures are there as with them: what stands below stays under the finger.
        <AppText translate={false} style={styles.total}>
          {!sales ? ' ' : isHidden ? HIDDEN_AMOUNT : formatPeso(sales.total ?? 0)}
        </AppText>
      }
    >
      {isDivided && isPhone ? null : when}
      {isDivided ? (
        <View style={styles.mix}>
          <Ring name={name} parts={parts} />
          <View style={atoms.words}>
            {isPhone ? when : null}
            {parts.map(({ label, value, color }) => (
              <View key={label} style={atoms.line}>
                <View style={[styles.dot, { backgroundColor: color }]} />
                <AppText numberOfLines={2} style={atoms.fill}>
                  {label === OTHER.label ? textOf('paid_otherwise') : label}
                </AppText>
                <AppText translate={false} style={atoms.bold}>
                  {percentOf(value, all)}%
                </AppText>
              </View>
            ))}
          </View>
        </View>
      ) : null}
    </HomeCard>
  );
}

const styles = StyleSheet.create({
  total: { color: colors.text, fontSize: 30, lineHeight: 36, fontWeight: fontWeight.bold },
  mix: { flexDirection: 'row', alignItems: 'center', gap: spacing.lg },
  dot: { width: 9, height: 9, borderRadius: 5 },
});

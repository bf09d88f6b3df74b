import Trophy from 'lucide-react-native/icons/trophy';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type Bar, Bars } from '@/apps/korvel/components/charts/Bars';
import type { Period } from '@/apps/korvel/offline/figures/figures';
import { periodText } from '@/apps/korvel/services/reports/reportPeriods';
import type { DailySalesPoint } from '@/apps/korvel/services/reports/salesReport';
import { dateFormat } from '@/platform/values/dateFormat';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { shortDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, moduleColors, spacing } from '@/ui/tokens';

/** More bars than these can't be told apart on a phone: a year is shown by its months. */
const MOST_DAYS = 62;

const { primary } = moduleColors.reports;
const USUAL = '#A17BE8';

const monthNames = dateFormat('en-PH', { timeZone: 'UTC', month: 'long', year: 'numeric' });
const dayNames = dateFormat('en-PH', { timeZone: 'UTC', weekday: 'long', month: 'short', day: 'numeric' });

function monthsOf(days: readonly DailySalesPoint[]): DailySalesPoint[] {
  const months = new Map<string, DailySalesPoint>();
  for (const { date, amount, count } of days) {
    const month = `${date.slice(0, 7)}-01`;
    const known = months.get(month) ?? { date: month, amount: 0, count: 0 };
    months.set(month, { date: month, amount: roundMoney(known.amount + amount), count: known.count + count });
  }
  return [...months.values()];
}

const dayLabel = (date: string) => `${Number(date.slice(5, 7))}/${Number(date.slice(8))}`;

/** A bar names the days that it stands for. */
const periodOfBar = ({ key }: Bar, period: Period, isMonth: boolean): Period => {
  if (!isMonth) return { from: key, until: key };
  const end = new Date(Date.UTC(Number(key.slice(0, 4)), Number(key.slice(5, 7)), 0));
  // Days in this form stand in their order.
  const [from = key] = [key, period.from].sort().reverse();
  const [until = key] = [end.toISOString().slice(0, 10), period.until].sort();
  return { from, until };
};

export interface SalesCardProps {
  period: Period;
  total: number;
  /** The amount that was paid back, and is taken off the total already. */
  refunded?: number;
  days: readonly DailySalesPoint[];
  /** The days as a table. */
  onTable?: () => void;
  /** Chooses another period. */
  picker?: ReactNode;
  /** The receipts of these days. */
  onOpen: (period: Period) => void;
  height?: number;
}

/** Shows what the period brought, and which day of it most. */
export function SalesCard(props: SalesCardProps) {
  const { period, total, refunded = 0, days, picker, onOpen, onTable, height } = props;
  const say = useVisibleText();
  const isMonth = days.length > MOST_DAYS;
  const points = isMonth ? monthsOf(days) : days;
  const bars = points.map(({ date, amount }): Bar => {
    const name = say((isMonth ? monthNames : dayNames).format(new Date(date)));
    return {
      key: date,
      label: isMonth ? name.slice(0, 3) : dayLabel(date),
      value: Math.max(0, amount),
      name,
    };
  });
  const best = bars.reduce<Bar | undefined>(
    (most, bar) => (bar.value > (most?.value ?? 0) ? bar : most),
    undefined,
  );
  return (
    <KitSectionCard
      {...(onTable && {
        title: 'Sales Overview',
        subtitle: 'Daily sales for the selected period.',
        actionLabel: 'View & export',
        onAction: onTable,
      })}
    >
      <View style={styles.head}>
        <View style={atoms.fill}>
          <View style={styles.caption}>
            <AppText style={styles.label}>Total Sales</AppText>
            <AppText muted style={styles.period}>
              {periodText(period)}
            </AppText>
          </View>
          <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.total}>
            {formatPeso(total)}
          </AppText>
          {refunded > 0 ? (
            <AppText muted variant="caption">
              {fillText('{amount} paid back is taken off', { amount: formatPeso(refunded) })}
            </AppText>
          ) : null}
        </View>
        {picker}
      </View>
      {bars.length > 1 && best ? (
        <>
          <Bars
            name="Total Sales"
            bars={bars}
            color={USUAL}
            strongColor={primary}
            height={height}
            onPress={(bar) => onOpen(periodOfBar(bar, period, isMonth))}
          />
          <View style={styles.best}>
            <Trophy size={17} color={primary} />
            <AppText numberOfLines={1}>{isMonth ? 'Best month:' : 'Best day:'}</AppText>
            <AppText numberOfLines={1} style={[atoms.fill, atoms.bold]}>
              {isMonth ? best.name : shortDayText(best.key)}
            </AppText>
            <AppText translate={false} style={atoms.bold}>
              {formatPeso(best.value)}
            </AppText>
          </View>
        </>
      ) : null}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm },
  caption: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 6 },
  label: { color: colors.textMuted, fontSize: 13, lineHeight: 18, fontWeight: fontWeight.semibold },
  period: { fontSize: 13, lineHeight: 18 },
  total: {
    color: colors.text,
    fontSize: 38,
    lineHeight: 48,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  best: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    marginTop: spacing.sm,
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
});

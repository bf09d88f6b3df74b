import { StyleSheet, View } from 'react-native';
import {
  PyIcCalc,
  PyIcCheckCircle,
  PyIcCoins,
  PyIcWallet,
} from '@/apps/korvel/components/payroll/payrollIcons';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { type PayWindow, paydayOf } from '@/apps/korvel/services/payroll/payWindow';
import { dayAfter, dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatGrid } from '@/ui/kit/KitStatGrid';
import { colors, fontWeight, moduleColors, radii, spacing } from '@/ui/tokens';

const { primary, soft } = moduleColors.payroll;

/** The day by which most of them expect their money. */
function paydayWords(rows: readonly PayRunRow[], window: PayWindow, today: string): string {
  const counts = new Map<string, number>();
  for (const { employee } of rows) {
    const date = paydayOf(employee, window);
    counts.set(date, (counts.get(date) ?? 0) + 1);
  }
  const payday = [...counts].sort(([, a], [, b]) => b - a)[0]?.[0] ?? window.endsAt;
  const date = dayText(payday);
  if (payday < today) return fillText('Payday was {date}', { date });
  if (payday === today) return 'Payday is today';
  return payday === dayAfter(today, 1) ? 'Payday is tomorrow' : fillText('Payday: {date}', { date });
}

export interface RunFiguresProps {
  rows: readonly PayRunRow[];
  window: PayWindow;
  today: string;
  isNarrow: boolean;
}

/** Shows what is still to be paid, to how many, by when; then what that is a part of. */
export function RunFigures({ rows, window, today, isNarrow }: RunFiguresProps) {
  // Whoever gave their money back is paid anew.
  const standing = rows.filter(({ status, due }) => status !== 'cancelled' || due > 0);
  const released = standing.reduce((sum, { handedOut }) => sum + handedOut, 0);
  const unreleased = standing.reduce((sum, { due }) => sum + due, 0);
  const waiting = standing.filter(({ due }) => due > 0).length;
  const payday = paydayWords(standing, window, today);
  if (!isNarrow) {
    return (
      <KitStatGrid
        stats={[
          {
            label: 'Total Unreleased',
            value: formatPeso(unreleased),
            sub: payday,
            color: '#5B21B6',
            soft: '#F3ECFE',
            icon: <PyIcCoins size={18} color="#7C3AED" />,
          },
          {
            label: 'Employees',
            value: String(standing.length),
            sub: 'In upcoming payroll',
            color: '#1D4FC7',
            soft,
            icon: <PyIcWallet size={18} color={primary} />,
          },
          {
            label: 'Total Released',
            value: formatPeso(released),
            sub: 'This payroll cycle',
            color: '#04785A',
            soft: '#E6FBF3',
            icon: <PyIcCheckCircle size={18} color="#059669" />,
          },
          {
            label: 'Upcoming Payroll',
            value: formatPeso(released + unreleased),
            sub: 'Current cycle total',
            color: '#9A5200',
            soft: '#FEF6E0',
            icon: <PyIcCalc size={18} color="#D97706" />,
          },
        ]}
      />
    );
  }
  const whole = released + unreleased;
  const people = waiting || standing.length;
  return (
    <KitSectionCard>
      <View style={atoms.gapXs}>
        <AppText muted style={atoms.semibold}>
          {whole > 0 && unreleased === 0
            ? 'All of it is paid'
            : today < window.endsAt && released === 0
              ? 'Earned so far'
              : 'Still to be paid'}
        </AppText>
        <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.figure}>
          {formatPeso(unreleased === 0 ? released : unreleased)}
        </AppText>
        <View style={atoms.wrap}>
          <AppText>{fillText(people === 1 ? '{count} person' : '{count} people', { count: people })}</AppText>
          {waiting > 0 ? <AppText style={atoms.semibold}>{payday}</AppText> : null}
        </View>
        {released > 0 && unreleased > 0 ? (
          <>
            <View aria-hidden style={styles.bar}>
              <View style={[styles.part, { flex: released / whole }]} />
            </View>
            <AppText muted variant="caption">
              {fillText('{paid} of {all} is paid', { paid: formatPeso(released), all: formatPeso(whole) })}
            </AppText>
          </>
        ) : null}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  figure: { fontSize: 38, lineHeight: 46, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  bar: {
    flexDirection: 'row',
    height: 10,
    marginTop: spacing.sm,
    borderRadius: radii.pill,
    overflow: 'hidden',
    backgroundColor: '#E5E0F7',
  },
  part: { backgroundColor: colors.brand },
});

import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { CHARGE } from '@/apps/korvel/offline/payroll/payState';
import type { PayLine } from '@/apps/korvel/offline/payroll/types';
import { payLineText } from '@/apps/korvel/services/payroll/payLineText';
import { type PaperDay, paperDate } from '@/apps/korvel/services/payroll/payslipPaper';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { clockSpanText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useStoredText, useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, spacing } from '@/ui/tokens';

export const PayRow = ({ onPress, children }: { onPress?: () => void; children: ReactNode }) =>
  onPress ? (
    <Tappable onPress={onPress} hoveredStyle={atoms.softer} style={styles.line}>
      {children}
    </Tappable>
  ) : (
    <View style={styles.line}>{children}</View>
  );

/** One thing that somebody has earned, or that is taken off. */
export function PayLineRow({ line, onPress }: { line: PayLine; onPress?: () => void }) {
  const say = useVisibleText();
  const sayStored = useStoredText();
  const { label, date, amount, reason, isLeftOut, due, quantity, rate, of, type, place } = line;
  const isTaken = type === 'deduction';
  const details = [
    type === 'base' && of && fillText('{count} of {all} workdays', { count: quantity ?? 0, all: of }),
    !of && quantity && rate && `${quantity} × ${formatPeso(rate)}`,
    reason && (place.startsWith(CHARGE) ? sayStored(reason) : say(reason)),
    due && fillText('{amount} was due; the pay held no more', { amount: formatPeso(due) }),
    isLeftOut && 'Left out of this pay',
  ].flatMap((part) => (part ? [say(part)] : []));
  return (
    <PayRow onPress={onPress}>
      <View style={atoms.words}>
        <AppText translate={false} style={isLeftOut && styles.out}>
          {payLineText(label, date, say)}
        </AppText>
        {details.length > 0 ? (
          <AppText translate={false} muted variant="caption">
            {details.join(' · ')}
          </AppText>
        ) : null}
      </View>
      <AppText translate={false} style={[styles.amount, isLeftOut && styles.out]}>
        {isTaken ? `−${formatPeso(amount)}` : formatPeso(amount)}
      </AppText>
    </PayRow>
  );
}

export const PayTotal = ({ label, amount }: { label: string; amount: number }) => (
  <View style={[styles.line, styles.total]}>
    <AppText style={[atoms.fill, atoms.bold]}>{label}</AppText>
    <AppText translate={false} style={[styles.amount, atoms.bold]}>
      {formatPeso(amount)}
    </AppText>
  </View>
);

/** Shows what a day has brought. */
export function PayDayRow({ day, onPress }: { day: PaperDay; onPress?: () => void }) {
  const { day: date, weekday } = paperDate(day, useVisibleText());
  const times = clockSpanText(day.timeIn, day.timeOut);
  // These are the hours without the breaks, which the times do not show.
  const worked = day.hours > 0 && `${Math.round(day.hours * 100) / 100} h`;
  const details = [worked, day.remarks].filter(Boolean).join(' · ');
  return (
    <PayRow onPress={onPress}>
      <View style={styles.date}>
        <AppText translate={false} style={[atoms.semibold, day.isAbsent && atoms.danger]}>
          {date}
        </AppText>
        <AppText translate={false} muted variant="caption">
          {weekday}
        </AppText>
      </View>
      <View style={atoms.words}>
        {times ? <AppText translate={false}>{times}</AppText> : null}
        {details ? (
          <AppText translate={false} muted variant="caption" style={day.isAbsent && atoms.danger}>
            {details}
          </AppText>
        ) : null}
      </View>
      <AppText translate={false} style={styles.amount}>
        {formatPeso(day.net)}
      </AppText>
    </PayRow>
  );
}

const styles = StyleSheet.create({
  line: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingVertical: 6,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  total: { borderBottomWidth: 0 },
  amount: { fontVariant: ['tabular-nums'], fontWeight: fontWeight.semibold },
  out: { textDecorationLine: 'line-through', color: colors.textMuted },
  date: { width: 52 },
});

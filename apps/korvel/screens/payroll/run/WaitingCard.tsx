import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, spacing } from '@/ui/tokens';
import { useMending } from './MendDialogs';
import { worryOf } from './payRunWords';

const SHOWN = 3;

export interface WaitingCardProps {
  rows: readonly PayRunRow[];
  withoutPay: readonly Employee[];
  /** This person may correct hours and pay. */
  mayMend: boolean;
  onOpen: (row: PayRunRow) => void;
}

/** Who can't be paid yet and why, with the way to mend it beside it. */
export function WaitingCard({ rows, withoutPay, mayMend, onOpen }: WaitingCardProps) {
  const say = useVisibleText();
  const [showsAll, setShowsAll] = useState(false);
  const { setPay, actOf, dialog } = useMending();
  const waiting = rows.flatMap((row) => {
    const worry = worryOf(row);
    return worry ? [{ row, worry }] : [];
  });
  const total = waiting.length + withoutPay.length;
  if (total === 0) return null;

  const lines = [
    ...waiting.map(({ row, worry }) => ({
      employee: row.employee,
      message: worry.message,
      act: (mayMend && actOf(row)) || { label: 'View', onPress: () => onOpen(row) },
    })),
    ...withoutPay.map((employee) => ({ employee, message: 'No pay on file', act: setPay(employee) })),
  ];
  return (
    <KitSectionCard
      title={fillText(total === 1 ? '{count} person waits' : '{count} people wait', { count: total })}
      actionLabel={showsAll ? 'Show fewer' : 'Show all'}
      onAction={total > SHOWN ? () => setShowsAll(!showsAll) : undefined}
    >
      <View style={styles.lines}>
        {lines.slice(0, showsAll ? total : SHOWN).map(({ employee, message, act }) => (
          <View key={employee.id} style={styles.line}>
            <View style={atoms.words}>
              <AppText translate={false} style={atoms.semibold}>
                {employee.fullName}
              </AppText>
              <AppText style={styles.why}>{message}</AppText>
            </View>
            {mayMend || act.label === 'View' ? (
              <KitButton
                compact
                tone="secondary"
                {...act}
                accessibilityLabel={fillText('{act}: {name}', {
                  act: say(act.label),
                  name: employee.fullName,
                })}
              />
            ) : null}
          </View>
        ))}
      </View>
      {dialog}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  // Beside each other where there is room, so that the list below stays in sight.
  lines: { flexDirection: 'row', flexWrap: 'wrap', columnGap: spacing.xxl },
  line: {
    flexGrow: 1,
    flexBasis: 290,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingVertical: spacing.sm,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  why: { color: '#9A5200', fontSize: 13, lineHeight: 18 },
});

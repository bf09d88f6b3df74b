import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { StyleSheet, View } from 'react-native';
import { EmployeeFace } from '@/apps/korvel/components/employees/EmployeeBadge';
import { PayStatusChip } from '@/apps/korvel/components/payroll/PayStatusChip';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { fillText } from '@/platform/values/filledText';
import { formatAmount, formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TickBox } from '@/ui/forms/TickBox';
import { KitButton, type KitButtonProps } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { DayStrokes } from './DayStrokes';
import { workedText, worryOf } from './payRunWords';

export interface PayRowProps {
  row: PayRunRow;
  today: string;
  /** A phone's card, a line with the sum, or one with what it is made of. */
  room: 'card' | 'line' | 'table';
  /** Shown where several branches are in one list. */
  branchName?: string;
  isChosen: boolean;
  /** The details of this pay stand beside the list. */
  isOpen?: boolean;
  /** Absent: this person pays nobody. */
  onChoose?: () => void;
  onOpen: () => void;
  /** The button that helps, where something keeps them from being paid. */
  mend?: Pick<KitButtonProps, 'label' | 'onPress'>;
}

const MEND_WIDTH = 84;

const isPayDue = ({ status }: PayRunRow) => status !== 'paid' && status !== 'cancelled';

/** One employee's pay in the run. */
export function PayRow(props: PayRowProps) {
  const { row, today, room, branchName, isChosen, isOpen, onChoose, onOpen, mend } = props;
  const say = useVisibleText();
  const { employee, payslip, status, revision } = row;
  const worry = worryOf(row);
  const isCard = room === 'card';
  const place = [branchName, isCard ? undefined : employee.position].filter(Boolean).join(' · ');
  const words = worry ? (
    <AppText numberOfLines={2} style={styles.worry}>
      {worry.message}
    </AppText>
  ) : (
    <AppText translate={false} muted variant="caption" numberOfLines={3}>
      {workedText(row, say)}
    </AppText>
  );
  const chip =
    isPayDue(row) && status === 'draft' ? null : <PayStatusChip status={status} revision={revision} />;
  const name = (
    <View style={atoms.words}>
      <AppText translate={false} numberOfLines={2} style={atoms.semibold}>
        {employee.fullName}
      </AppText>
      {isCard ? words : null}
      {place ? (
        <AppText translate={false} muted variant="caption" numberOfLines={1}>
          {place}
        </AppText>
      ) : null}
    </View>
  );
  const net = (
    <View style={[styles.end, !isCard && styles.sum]}>
      <AppText translate={false} style={styles.net}>
        {formatPeso(payslip.net)}
      </AppText>
      {chip ? <View style={atoms.line}>{chip}</View> : null}
    </View>
  );
  return (
    <View style={[styles.row, worry && isPayDue(row) && styles.waits, isOpen && atoms.soft]}>
      {isOpen ? <View style={atoms.openEdge} /> : null}
      {onChoose && row.isPayable ? (
        <Tappable
          role="checkbox"
          translate={false}
          aria-checked={isChosen}
          aria-label={say(fillText('Pay {name}', { name: employee.fullName }))}
          onPress={onChoose}
          style={styles.tick}
        >
          <TickBox checked={isChosen} size={22} />
        </Tappable>
      ) : (
        <View style={styles.tick} />
      )}
      <Tappable
        aria-current={isOpen || undefined}
        onPress={onOpen}
        hoveredStyle={styles.hovered}
        style={[styles.open, isCard && styles.openCard]}
      >
        <View style={[atoms.lineMd, !isCard && styles.who]}>
          <EmployeeFace employee={employee} />
          {name}
          {isCard ? net : null}
        </View>
        <View style={isCard ? styles.cardDays : styles.days}>
          <DayStrokes days={payslip.days} today={today} />
          {isCard ? null : words}
        </View>
        {room === 'table' ? (
          <>
            <AppText translate={false} style={styles.amount}>
              {formatAmount(payslip.earnings)}
            </AppText>
            <AppText translate={false} muted style={styles.amount}>
              {formatAmount(payslip.deductions)}
            </AppText>
          </>
        ) : null}
        {isCard ? null : (
          <>
            {net}
            {mend ? null : (
              <View style={styles.arrow}>
                <ChevronRight size={18} color={colors.textMuted} />
              </View>
            )}
          </>
        )}
      </Tappable>
      {mend ? (
        <View style={styles.mend}>
          <KitButton
            compact
            tone="secondary"
            {...mend}
            accessibilityLabel={fillText('{act}: {name}', { act: say(mend.label), name: employee.fullName })}
          />
        </View>
      ) : null}
    </View>
  );
}

export const PayRowTitles = ({ room }: Pick<PayRowProps, 'room'>) => (
  <View style={[styles.row, styles.titles]}>
    <View style={styles.tick} />
    <View style={[styles.open, styles.openTitles]}>
      <AppText style={[styles.who, styles.title]}>Employee</AppText>
      <AppText style={[styles.days, styles.title]}>Attendance</AppText>
      {room === 'table' ? (
        <>
          <AppText style={[styles.amount, styles.title]}>Earnings</AppText>
          <AppText style={[styles.amount, styles.title]}>Deductions</AppText>
        </>
      ) : null}
      <AppText style={[styles.amount, styles.title]}>Net pay</AppText>
      <View style={styles.arrow} />
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', borderBottomWidth: 1, borderBottomColor: colors.border },
  waits: { backgroundColor: '#FFFBF2' },
  tick: { width: 44, alignItems: 'center', justifyContent: 'center' },
  open: {
    flex: 1,
    minWidth: 0,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingVertical: spacing.sm,
    paddingRight: spacing.md,
  },
  openCard: { flexDirection: 'column', alignItems: 'stretch', gap: spacing.xs, paddingVertical: spacing.md },
  openTitles: { minHeight: 36 },
  hovered: { backgroundColor: colors.surfaceSubtle },
  who: { flex: 5, minWidth: 0 },
  end: { alignItems: 'flex-end', gap: 4 },
  days: { flex: 5, minWidth: 0, gap: 4 },
  // Below the name, beside the picture.
  cardDays: { marginLeft: 50 },
  worry: { color: '#9A5200', fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  amount: { width: 96, textAlign: 'right', fontVariant: ['tabular-nums'] },
  sum: { width: 96 },
  net: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  // The arrow is as wide as the button that some rows have in its place.
  arrow: { width: MEND_WIDTH, alignItems: 'flex-end' },
  mend: { width: MEND_WIDTH + spacing.md, justifyContent: 'center', paddingRight: spacing.md },
  titles: { backgroundColor: colors.surfaceSubtle },
  title: { color: colors.textMuted, fontSize: 12, fontWeight: fontWeight.semibold },
});

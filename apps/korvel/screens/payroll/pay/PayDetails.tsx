import Ellipsis from 'lucide-react-native/icons/ellipsis';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { DetailsFrame } from '@/apps/korvel/components/lists/DetailsFrame';
import { useHasRoomBeside } from '@/apps/korvel/components/lists/LedgerFrame';
import { PayStatusChip } from '@/apps/korvel/components/payroll/PayStatusChip';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCanIn } from '@/apps/korvel/components/session/useCanIn';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import {
  CHARGE,
  isSettled,
  type PayStatus,
  payStateOf,
  sumOfMoney,
} from '@/apps/korvel/offline/payroll/payState';
import type { DeductionCategory, PayLine } from '@/apps/korvel/offline/payroll/types';
import { EmployeeEditor } from '@/apps/korvel/screens/employees/editor/EmployeeEditor';
import { ChargeOrigin } from '@/apps/korvel/screens/payroll/deductions/ChargeOrigin';
import { LoanDialog } from '@/apps/korvel/screens/payroll/deductions/LoanDialog';
import { DayMender, HoursMender } from '@/apps/korvel/screens/payroll/run/MendDialogs';
import { ReleaseDialog } from '@/apps/korvel/screens/payroll/run/ReleaseDialog';
import { payLineText } from '@/apps/korvel/services/payroll/payLineText';
import { type PayRunRow, payRunService } from '@/apps/korvel/services/payroll/payRun';
import { payrollService } from '@/apps/korvel/services/payroll/payrollService';
import { projectRunningPayroll } from '@/apps/korvel/services/payroll/payslip';
import {
  isCommissionAccount,
  isCommissionOfDay,
  payslipPaper,
} from '@/apps/korvel/services/payroll/payslipPaper';
import { type PayWindow, windowText } from '@/apps/korvel/services/payroll/payWindow';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { usePaperText, useVisibleText } from '@/ui/language/useVisibleText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { BasePayDialog } from './BasePayDialog';
import { CancelPayDialog } from './CancelPayDialog';
import { DailyRateDialog } from './DailyRateDialog';
import { type ChosenLine, PayLineDialog } from './PayLineDialog';
import { PayDayRow, PayLineRow, PayTotal } from './PayRows';
import { PayslipDialog } from './PayslipDialog';
import { PayTimeline } from './PayTimeline';
import { PayWarnings } from './PayWarnings';

const CATEGORIES: ReadonlyArray<readonly [DeductionCategory, string]> = [
  ['absence', 'Absences'],
  ['late_undertime', 'Late and undertime'],
  ['government', 'Government'],
  ['loan', 'Loans'],
  ['scheduled', 'Scheduled deductions'],
  ['configured', 'Set deductions'],
  ['manual', 'Other deductions'],
];

const MOST_APART = 2;

/** The next step of a pay that is handed out on another day. */
const NEXT_STEPS: Readonly<Partial<Record<PayStatus, string>>> = {
  draft: 'Mark as ready',
  ready: 'Approve',
  validated: 'Approve',
  approved: 'Lock',
};

type Open =
  | { kind: 'line'; line: ChosenLine }
  | { kind: 'origin'; line: PayLine }
  | { kind: 'day' | 'hours' | 'rate'; date: string }
  | { kind: 'base' | 'days' | 'menu' | 'payslip' | 'release' | 'void' | 'loan' | 'employee' };

export interface PayDetailsProps {
  row: PayRunRow;
  window: PayWindow;
  /** The list around this pay pays many at once, with the large button of the page. */
  isInRun?: boolean;
  onClose: () => void;
}

/** One employee's pay: what it is made of, day by day, and all that can be done with it. */
export function PayDetails({ row, window, isInRun = false, onClose }: PayDetailsProps) {
  const say = useVisibleText();
  const sayOnPaper = usePaperText();
  const today = useBusinessDay();
  const isBeside = useHasRoomBeside();
  const [open, setOpen] = useState<Open>();
  const close = () => setOpen(undefined);
  const { action, act } = useAction<'revise' | 'exclude' | 'check' | 'advance' | 'start' | 'close'>(
    sayFailure('Payroll not updated'),
  );
  const role = useVerifiedKorvelSession()?.role;
  const mayEdit = useCanIn([row.record], 'payroll.edit', 'payroll.manage');
  const mayPay = useCanIn([row.record], 'payroll.approve', 'payroll.manage');
  const mayCheck = useCanIn([row.record], 'payroll.create', 'payroll.manage') && !mayPay;
  const { employee, payslip, status, revision, warnings, handedOut, due, record } = row;
  const isStored = Boolean(record.updatedAt);
  const isToRevise = warnings.some(({ code }) => code === 'earned_since' || code === 'less_since');
  const isOwn = warnings.some(({ code }) => code === 'own_pay');
  const mayRevise = (mayEdit || mayPay) && !isOwn;
  const isChangeable = ['draft', 'validated', 'ready'].includes(status) && mayEdit && !isOwn;
  const { excluded = [], notes } = payStateOf(record).decisions;
  // A salary is there whole from the first day; days and hours come one by one.
  const isRunning =
    status !== 'paid' &&
    status !== 'cancelled' &&
    payslip.days.some(({ date, base }) => date > today && base > 0);
  const { runningNet } = projectRunningPayroll(payslip, today);
  const paper = payslipPaper(row, employee, '', sayOnPaper);
  // A fortnight of late evenings, or of haircuts, would push the rest out of sight: each stands on its day below.
  const folded = [
    {
      label: 'Overtime pay',
      lines: payslip.lines.filter(({ place }) => place.startsWith('overtime:')),
    },
    { label: 'Commission', lines: payslip.lines.filter(isCommissionOfDay) },
  ].filter(({ lines }) => lines.length > MOST_APART);
  const earned = payslip.lines.filter(
    (line) => line.type !== 'deduction' && !folded.some(({ lines }) => lines.includes(line)),
  );
  const taken = payslip.lines.filter(({ type }) => type === 'deduction');
  const categories = CATEGORIES.filter(
    ([key]) =>
      excluded.includes(key) ||
      taken.some(({ place, category = 'manual' }) =>
        place === 'attendance' ? key === 'absence' || key === 'late_undertime' : category === key,
      ),
  );

  const start = (startedOn: string) =>
    act('start', () => payRunService.decide(row, window, { decisions: { startedOn } }));
  const revise = () => act('revise', () => payrollService.revisePayrollToDraft(row.id));
  // No money goes out: there is nothing to ask.
  const isSettledBefore = revision > 0 && due === 0;
  const closeAgain = () =>
    act('close', async () => {
      const [result] = await payRunService.release([row], window, { method: 'cash' });
      if (result?.error) throw result.error;
    });
  const exclude = (category: DeductionCategory) =>
    act('exclude', () =>
      payRunService.decide(row, window, {
        decisions: {
          excluded: excluded.includes(category)
            ? excluded.filter((other) => other !== category)
            : [...excluded, category],
        },
      }),
    );
  const openLine = (line: PayLine) =>
    setOpen(
      line.type === 'base'
        ? { kind: 'base' }
        : {
            kind: 'line',
            line: { type: line.type, line, isOvertime: line.place.startsWith('overtime:') },
          },
    );

  const menu = [
    { key: 'payslip', label: 'Payslip & print', shown: true, onPress: () => setOpen({ kind: 'payslip' }) },
    {
      key: 'edit',
      label: 'Edit employee',
      shown: mayEdit && !isOwn,
      onPress: () => setOpen({ kind: 'employee' }),
    },
    {
      key: 'loan',
      label: 'Add loan / cash advance',
      shown: mayEdit && !isOwn,
      onPress: () => setOpen({ kind: 'loan' }),
    },
    {
      key: 'advance',
      label: NEXT_STEPS[status] ?? '',
      shown: mayPay && !isOwn && row.isPayable && status in NEXT_STEPS,
      onPress: () => {
        close();
        void act('advance', () => payRunService.advance(row, window));
      },
    },
    {
      key: 'revise',
      label: 'Revise',
      shown: mayRevise && isStored && status !== 'draft',
      onPress: () => {
        close();
        void revise();
      },
    },
    {
      key: 'void',
      label: status === 'paid' ? 'Void released payroll' : 'Cancel payroll',
      shown: mayPay && !isOwn && isStored && status !== 'cancelled',
      onPress: () => setOpen({ kind: 'void' }),
    },
  ].filter(({ shown }) => shown);

  // Of days to come, those that are paid already, and leave that was entered ahead.
  const days = paper.days.filter(
    ({ date, isFree, net, remarks }) => date && !isFree && (date <= today || net !== 0 || remarks),
  );

  return (
    <DetailsFrame
      isBeside={isBeside}
      title={employee.fullName}
      subtitle={windowText({ startsAt: record.from, endsAt: record.to })}
      onClose={onClose}
      testID="payroll-workflow-modal"
      headerRight={
        <KitIconButton
          aria-label="More payroll actions"
          icon={<Ellipsis size={20} color={colors.brandDark} />}
          onPress={() => setOpen({ kind: 'menu' })}
        />
      }
      footer={
        <View style={atoms.row}>
          <KitButton
            tone="secondary"
            label="Payslip"
            onPress={() => setOpen({ kind: 'payslip' })}
            style={atoms.grow}
          />
          {row.isPayable && mayPay ? (
            <KitButton
              label={
                isSettledBefore ? 'Close again' : fillText('Release {amount}', { amount: formatPeso(due) })
              }
              tone={isBeside && isInRun ? 'secondary' : 'primary'}
              busy={action === 'close'}
              onPress={isSettledBefore ? closeAgain : () => setOpen({ kind: 'release' })}
              style={styles.wide}
            />
          ) : null}
          {row.isPayable && mayCheck && status === 'draft' && !isOwn ? (
            <KitButton
              label="Mark as checked"
              busy={action === 'check'}
              onPress={() => act('check', () => payRunService.check(row, window))}
              style={styles.wide}
            />
          ) : null}
          {status === 'cancelled' && mayRevise ? (
            <KitButton
              label="Revise this payroll draft"
              busy={action === 'revise'}
              onPress={revise}
              style={styles.wide}
            />
          ) : null}
        </View>
      }
    >
      <View style={atoms.gapMd}>
        <View style={atoms.lineMd}>
          <View style={atoms.words}>
            <AppText muted>Take-home pay</AppText>
            <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.figure}>
              {formatPeso(payslip.net)}
            </AppText>
          </View>
          <PayStatusChip status={status} revision={revision} />
        </View>
        {isRunning && runningNet > 0 ? (
          <AppText muted>{fillText('Earned by today: {amount}', { amount: formatPeso(runningNet) })}</AppText>
        ) : null}
        {handedOut > 0 && status !== 'paid' ? (
          <AppText>
            {fillText('{paid} was handed out already. {due} is still to be paid.', {
              paid: formatPeso(handedOut),
              due: formatPeso(due),
            })}
          </AppText>
        ) : null}
        {paper.payments.map(({ label, detail, amount }) => (
          <AppText key={label + amount} translate={false}>
            {[label, detail, formatPeso(amount)].join(' · ')}
          </AppText>
        ))}
        {notes ? <AppText translate={false}>{notes}</AppText> : null}
        <PayWarnings
          row={row}
          action={action}
          onStart={isChangeable ? start : undefined}
          onCorrect={mayEdit ? (date) => setOpen({ kind: 'hours', date }) : undefined}
          onEnterHours={mayEdit ? () => setOpen({ kind: 'days' }) : undefined}
          onRevise={mayRevise ? revise : undefined}
        />
        {isSettled(status) && mayEdit && !isOwn && !isToRevise ? (
          <View style={atoms.lineMd}>
            <AppText muted style={atoms.fill}>
              {status === 'paid'
                ? 'Paid payroll is locked from recalculation.'
                : 'Bonuses and deductions can be added while this payroll is still a draft. Revise it to draft first if a correction is required.'}
            </AppText>
            {mayPay ? (
              <KitButton
                compact
                tone="secondary"
                label="Revise"
                busy={action === 'revise'}
                onPress={revise}
              />
            ) : null}
          </View>
        ) : null}

        <KitSectionCard
          title="Earned"
          actionLabel="Add bonus"
          onAction={isChangeable ? () => setOpen({ kind: 'line', line: { type: 'bonus' } }) : undefined}
        >
          {earned.map((line) => (
            <PayLineRow
              key={line.place}
              line={line}
              onPress={isChangeable ? () => openLine(line) : undefined}
            />
          ))}
          {folded.map(({ label, lines }) => (
            <PayLineRow
              key={label}
              line={{
                place: label,
                type: 'bonus',
                label,
                amount: sumOfMoney(lines.map(({ amount }) => amount)),
                reason: fillText('{count} days, each below', { count: lines.length }),
              }}
            />
          ))}
          <PayTotal label="Total Earnings" amount={payslip.earnings} />
        </KitSectionCard>

        <KitSectionCard
          title="Taken off"
          actionLabel="Add deduction"
          onAction={isChangeable ? () => setOpen({ kind: 'line', line: { type: 'deduction' } }) : undefined}
        >
          {taken.length === 0 ? <AppText muted>No deductions</AppText> : null}
          {taken.map((line) => (
            <PayLineRow
              key={line.place}
              line={line}
              onPress={
                isChangeable && line.place !== 'attendance'
                  ? () => openLine(line)
                  : originOf(line)
                    ? () => setOpen({ kind: 'origin', line })
                    : undefined
              }
            />
          ))}
          <PayTotal label="Total Deductions" amount={payslip.deductions} />
          {isChangeable && categories.length > 0 ? (
            <View style={styles.chips}>
              {categories.map(([key, label]) => {
                const isOut = excluded.includes(key);
                return (
                  <Tappable
                    key={key}
                    role="switch"
                    aria-checked={!isOut}
                    aria-label={label}
                    disabled={action !== null}
                    onPress={() => exclude(key)}
                    style={[styles.chip, !isOut && atoms.chosen]}
                  >
                    <AppText translate={false} variant="caption">
                      {`${isOut ? '+' : '✓'} ${say(label)}`}
                    </AppText>
                  </Tappable>
                );
              })}
            </View>
          ) : null}
        </KitSectionCard>

        {days.length > 0 ? (
          <KitSectionCard title="Day by day">
            {days.map((day) => (
              <PayDayRow
                key={day.date}
                day={day}
                onPress={isChangeable ? () => setOpen({ kind: 'day', date: day.date }) : undefined}
              />
            ))}
          </KitSectionCard>
        ) : null}
        {isStored ? <PayTimeline id={row.id} /> : null}
      </View>

      <ChoiceMenu
        visible={open?.kind === 'menu'}
        title="More payroll actions"
        closeName="Close employee payroll actions"
        choices={menu}
        onClose={close}
      />
      <ChoiceMenu
        visible={open?.kind === 'day'}
        title={open?.kind === 'day' ? dayText(open.date) : ''}
        closeName="Close payroll actions"
        onClose={close}
        choices={open?.kind === 'day' ? dayActs(open.date, setOpen) : []}
      />
      {open?.kind === 'line' ? (
        <PayLineDialog row={row} window={window} {...open.line} onClose={close} />
      ) : null}
      {open?.kind === 'base' ? <BasePayDialog row={row} window={window} onClose={close} /> : null}
      {open?.kind === 'hours' ? <DayMender employee={employee} date={open.date} onClose={close} /> : null}
      {open?.kind === 'days' ? <HoursMender row={row} today={today} onClose={close} /> : null}
      {open?.kind === 'rate' ? (
        <DailyRateDialog row={row} window={window} date={open.date} onClose={close} />
      ) : null}
      {open?.kind === 'origin' ? (
        <KeyboardSafeFormModal
          visible
          title={payLineText(open.line.label, undefined, say)}
          subtitle={formatPeso(open.line.amount)}
          preferredHeight="content"
          onClose={close}
          maxWidth={460}
        >
          <ChargeOrigin chargeId={originOf(open.line) ?? ''} />
        </KeyboardSafeFormModal>
      ) : null}
      {open?.kind === 'payslip' ? <PayslipDialog row={row} onClose={close} /> : null}
      {open?.kind === 'release' ? <ReleaseDialog rows={[row]} window={window} onClose={close} /> : null}
      {open?.kind === 'void' ? <CancelPayDialog row={row} onClose={close} /> : null}
      {open?.kind === 'employee' ? (
        <EmployeeEditor
          branch={employee}
          employee={employee}
          isOwner={role === 'owner'}
          onSaved={close}
          onClose={close}
        />
      ) : null}
      {open?.kind === 'loan' ? (
        <LoanDialog people={[employee]} branch={record} employeeId={employee.id} onClose={close} />
      ) : null}
    </DetailsFrame>
  );
}

/** The debt whose story can be told: a meal, a shortage. */
const originOf = ({ place, category }: PayLine): string | undefined =>
  category === 'scheduled' && place.startsWith(CHARGE) && !isCommissionAccount(place)
    ? place.slice(CHARGE.length)
    : undefined;

const dayActs = (date: string, onOpen: (open: Open) => void) => [
  { key: 'hours', label: 'Correct the hours', onPress: () => onOpen({ kind: 'hours', date }) },
  {
    key: 'bonus',
    label: 'Add Bonus',
    onPress: () => onOpen({ kind: 'line', line: { type: 'bonus', date } }),
  },
  {
    key: 'deduction',
    label: 'Add Deduction',
    onPress: () => onOpen({ kind: 'line', line: { type: 'deduction', date } }),
  },
  {
    key: 'overtime',
    label: 'Add OT',
    onPress: () => onOpen({ kind: 'line', line: { type: 'bonus', date, isOvertime: true } }),
  },
  { key: 'rate', label: 'Set daily / weekend rate', onPress: () => onOpen({ kind: 'rate', date }) },
];

const styles = StyleSheet.create({
  wide: { flex: 2 },
  figure: { fontSize: 34, lineHeight: 42, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, paddingTop: spacing.sm },
  chip: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
});

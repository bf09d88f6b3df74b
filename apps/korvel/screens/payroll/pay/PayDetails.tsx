import Ellipsis from 'lucide-react-native/icons/ellipsis';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { clockText } from '@/apps/korvel/components/attendance/attendanceTexts';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { PayStatusChip } from '@/apps/korvel/components/payroll/PayStatusChip';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { CHARGE, type PayStatus, payStateOf, sumOfMoney } from '@/apps/korvel/offline/payroll/payState';
import type { DeductionCategory, PayLine } from '@/apps/korvel/offline/payroll/records';
import { EmployeeEditor } from '@/apps/korvel/screens/employees/editor/EmployeeEditor';
import { ChargeOrigin } from '@/apps/korvel/screens/payroll/deductions/ChargeOrigin';
import { LoanDialog } from '@/apps/korvel/screens/payroll/deductions/LoanDialog';
import { DayMender } from '@/apps/korvel/screens/payroll/run/MendDialogs';
import { ONCE_PAID } from '@/apps/korvel/screens/payroll/run/payRunWords';
import { ReleaseDialog } from '@/apps/korvel/screens/payroll/run/ReleaseDialog';
import { payLineText } from '@/apps/korvel/services/payroll/payLineText';
import { type PayRunRow, payRunService } from '@/apps/korvel/services/payroll/payRun';
import { payrollService } from '@/apps/korvel/services/payroll/payrollService';
import { projectRunningPayroll } from '@/apps/korvel/services/payroll/payslip';
import {
  isCommissionAccount,
  isCommissionOfDay,
  type PaperDay,
  paperDate,
  payslipPaper,
} from '@/apps/korvel/services/payroll/payslipPaper';
import { type PayWindow, windowText } from '@/apps/korvel/services/payroll/payWindow';
import { timeText } from '@/apps/korvel/services/remittance/remittanceDocuments';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { usePaperText, useStoredText, useVisibleText } from '@/ui/language/useVisibleText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { BasePayDialog } from './BasePayDialog';
import { DailyRateDialog } from './DailyRateDialog';
import { type ChosenLine, PayLineDialog } from './PayLineDialog';
import { PayslipDialog } from './PayslipDialog';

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

/** What comes next of a pay that is handed out on another day. */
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
  | { kind: 'base' | 'menu' | 'payslip' | 'release' | 'void' | 'loan' | 'employee' };

export interface PayDetailsProps {
  row: PayRunRow;
  window: PayWindow;
  onClose: () => void;
}

/** One employee's pay: what it is made of, day by day, and all that can be done with it. */
export function PayDetails({ row, window, onClose }: PayDetailsProps) {
  const say = useVisibleText();
  const sayOnPaper = usePaperText();
  const today = useBusinessDay();
  const [open, setOpen] = useState<Open>();
  const close = () => setOpen(undefined);
  const { action, act } = useAction<'revise' | 'exclude' | 'check' | 'advance' | 'start'>(
    sayFailure('Payroll not updated'),
  );
  const role = useVerifiedKorvelSession()?.role;
  const mayEdit = useCan('payroll.edit', 'payroll.manage');
  const mayPay = useCan('payroll.approve', 'payroll.manage');
  const mayCheck = useCan('payroll.create', 'payroll.manage') && !mayPay;
  const { employee, payslip, status, revision, warnings, handedOut, due, record } = row;
  const isStored = Boolean(record.updatedAt);
  const isOwn = warnings.some(({ code }) => code === 'own_pay');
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

  const revise = () => act('revise', () => payrollService.revisePayrollToDraft(row.id));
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
      shown: mayEdit && !isOwn && isStored && status !== 'draft',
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

  return (
    <KeyboardSafeFormModal
      visible
      title={employee.fullName}
      subtitle={windowText({ startsAt: record.from, endsAt: record.to })}
      onClose={onClose}
      maxWidth={720}
      preferredHeight={860}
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
              label={fillText('Release {amount}', { amount: formatPeso(due) })}
              onPress={() => setOpen({ kind: 'release' })}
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
          {status === 'cancelled' && mayEdit && !isOwn ? (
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
        <View style={styles.net}>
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
        {warnings.map(({ code, message, date }) =>
          status === 'paid' && !ONCE_PAID.includes(code) ? null : (
            <View key={code} style={styles.warning}>
              <AppText style={[atoms.fill, styles.warningText]}>{message}</AppText>
              {code === 'started_then' && date && isChangeable ? (
                <KitButton
                  compact
                  tone="secondary"
                  label="Yes, pay from then on"
                  busy={action === 'start'}
                  onPress={() =>
                    act('start', () => payRunService.decide(row, window, { decisions: { startedOn: date } }))
                  }
                />
              ) : null}
              {date && code !== 'started_then' && mayEdit ? (
                <KitButton
                  compact
                  tone="secondary"
                  label="Correct"
                  onPress={() => setOpen({ kind: 'hours', date })}
                />
              ) : null}
              {code === 'earned_since' && mayEdit && !isOwn ? (
                <KitButton
                  compact
                  tone="secondary"
                  label="Revise"
                  busy={action === 'revise'}
                  onPress={revise}
                />
              ) : null}
            </View>
          ),
        )}

        <KitSectionCard
          title="Earned"
          actionLabel="Add bonus"
          onAction={isChangeable ? () => setOpen({ kind: 'line', line: { type: 'bonus' } }) : undefined}
        >
          {earned.map((line) => (
            <Line key={line.place} line={line} onPress={isChangeable ? () => openLine(line) : undefined} />
          ))}
          {folded.map(({ label, lines }) => (
            <Line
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
          <Total label="Total Earnings" amount={payslip.earnings} />
        </KitSectionCard>

        <KitSectionCard
          title="Taken off"
          actionLabel="Add deduction"
          onAction={isChangeable ? () => setOpen({ kind: 'line', line: { type: 'deduction' } }) : undefined}
        >
          {taken.length === 0 ? <AppText muted>No deductions</AppText> : null}
          {taken.map((line) => (
            <Line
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
          <Total label="Total Deductions" amount={payslip.deductions} />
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

        <KitSectionCard title="Day by day">
          {paper.days
            .filter(({ date, isFree, net }) => date && !isFree && (date <= today || net !== 0))
            .map((day) => (
              <DayLine
                key={day.date}
                day={day}
                onPress={isChangeable ? () => setOpen({ kind: 'day', date: day.date }) : undefined}
              />
            ))}
        </KitSectionCard>
        {isStored ? <Timeline id={row.id} /> : null}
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
      {open?.kind === 'rate' ? (
        <DailyRateDialog row={row} window={window} date={open.date} onClose={close} />
      ) : null}
      {open?.kind === 'origin' ? (
        <KeyboardSafeFormModal
          visible
          title={payLineText(open.line.label, undefined, say)}
          subtitle={formatPeso(open.line.amount)}
          onClose={close}
          maxWidth={460}
        >
          <ChargeOrigin chargeId={originOf(open.line) ?? ''} />
        </KeyboardSafeFormModal>
      ) : null}
      {open?.kind === 'payslip' ? <PayslipDialog row={row} onClose={close} /> : null}
      {open?.kind === 'release' ? <ReleaseDialog rows={[row]} window={window} onClose={close} /> : null}
      {open?.kind === 'void' ? <VoidDialog row={row} onClose={close} /> : null}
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
    </KeyboardSafeFormModal>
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

function Line({ line, onPress }: { line: PayLine; onPress?: () => void }) {
  const say = useVisibleText();
  const sayStored = useStoredText();
  const { label, date, amount, reason, isLeftOut, due, quantity, rate, of, type, place } = line;
  const isTaken = type === 'deduction';
  const details = [
    type === 'base' && of && fillText('{count} of {all} workdays', { count: quantity ?? 0, all: of }),
    !of && quantity && rate && `${quantity} × ${formatPeso(rate)}`,
    reason && (place.startsWith('charge:') ? sayStored(reason) : say(reason)),
    due && fillText('{amount} was due; the pay held no more', { amount: formatPeso(due) }),
    isLeftOut && 'Left out of this pay',
  ].flatMap((part) => (part ? [say(part)] : []));
  const content = (
    <>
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
    </>
  );
  return onPress ? (
    <Tappable onPress={onPress} hoveredStyle={atoms.softer} style={styles.line}>
      {content}
    </Tappable>
  ) : (
    <View style={styles.line}>{content}</View>
  );
}

const Total = ({ label, amount }: { label: string; amount: number }) => (
  <View style={[styles.line, styles.total]}>
    <AppText style={[atoms.fill, atoms.bold]}>{label}</AppText>
    <AppText translate={false} style={[styles.amount, atoms.bold]}>
      {formatPeso(amount)}
    </AppText>
  </View>
);

function DayLine({ day, onPress }: { day: PaperDay; onPress?: () => void }) {
  const { day: date, weekday } = paperDate(day, useVisibleText());
  const times = day.timeIn ? `${clockText(day.timeIn)} – ${day.timeOut ? clockText(day.timeOut) : '…'}` : '';
  // Without the breaks, which the times do not show.
  const worked = day.hours > 0 && `${Math.round(day.hours * 100) / 100} h`;
  const details = [worked, day.remarks].filter(Boolean).join(' · ');
  const content = (
    <>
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
    </>
  );
  return onPress ? (
    <Tappable onPress={onPress} hoveredStyle={atoms.softer} style={styles.line}>
      {content}
    </Tappable>
  ) : (
    <View style={styles.line}>{content}</View>
  );
}

function Timeline({ id }: { id: string }) {
  const { value = [] } = useLoaded({
    of: id,
    domains: ['payroll'],
    load: () => payrollService.listEvents(id),
  });
  return (
    <KitSectionCard title="Timeline">
      {value.length === 0 ? <AppText muted>No workflow events yet.</AppText> : null}
      {value.map(({ title, step }) => (
        <View key={step.id} style={styles.line}>
          <View style={atoms.words}>
            <AppText>{title}</AppText>
            {step.kind === 'cancelled' ? <AppText translate={false}>{step.reason}</AppText> : null}
          </View>
          <AppText translate={false} muted variant="caption">
            {timeText(step.at)}
          </AppText>
        </View>
      ))}
    </KitSectionCard>
  );
}

/** The money came back, or the pay was a mistake: the reason stays on record. */
function VoidDialog({ row, onClose }: { row: PayRunRow; onClose: () => void }) {
  const isPaid = row.status === 'paid';
  const form = useForm({
    start: { reason: '' },
    check: ({ reason }) => ({
      reason: reason.trim() ? undefined : 'Enter why this payroll is being cancelled.',
    }),
    save: ({ reason }) => payrollService.cancelPayroll(row.id, reason),
    onSaved: onClose,
    failedTitle: 'Payroll not cancelled',
  });
  return (
    <FormDialog
      form={form}
      title={isPaid ? 'Void released payroll' : 'Cancel payroll'}
      subtitle={`${row.employee.fullName} · ${formatPeso(row.payslip.net)}`}
      saveLabel={isPaid ? 'Confirm void' : 'Confirm cancel'}
      testID={isPaid ? 'pay-history-void-modal' : 'payroll-cancel-modal'}
      onClose={onClose}
    >
      {isPaid ? <AppText>Void it only when the money came back: the whole is then paid anew.</AppText> : null}
      <TextField multiline autoFocus label="Reason for voiding (required)" {...form.longText('reason')} />
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  wide: { flex: 2 },
  net: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  figure: { fontSize: 34, lineHeight: 42, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  warning: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.warningSoft,
  },
  warningText: { color: '#7A4100' },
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

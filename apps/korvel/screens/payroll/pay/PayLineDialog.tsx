import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { payStateOf } from '@/apps/korvel/offline/payroll/payState';
import type { PayCharge, PayItem, PayLine } from '@/apps/korvel/offline/payroll/types';
import { ChargeOrigin } from '@/apps/korvel/screens/payroll/deductions/ChargeOrigin';
import { LoanDialog } from '@/apps/korvel/screens/payroll/deductions/LoanDialog';
import { payLineText } from '@/apps/korvel/services/payroll/payLineText';
import { overtimePay, payRulesOn } from '@/apps/korvel/services/payroll/payRules';
import { type PayRunRow, payRunService } from '@/apps/korvel/services/payroll/payRun';
import { type ItemChoice, payrollService } from '@/apps/korvel/services/payroll/payrollService';
import { isCommissionAccount } from '@/apps/korvel/services/payroll/payslipPaper';
import type { PayWindow } from '@/apps/korvel/services/payroll/payWindow';
import { dayText } from '@/platform/values/businessDate';
import { formatPeso, readAmount, writeAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** A line that is there, or a new one: of a day, or of all these days. */
export interface ChosenLine {
  type: PayItem['type'];
  line?: PayLine;
  date?: string;
  /** Hours on top of a shift: what they come to follows from hours and rate. */
  isOvertime?: boolean;
}

export interface PayLineDialogProps extends ChosenLine {
  row: PayRunRow;
  window: PayWindow;
  onClose: () => void;
}

const NAMES = {
  bonus: { label: 'Bonus', title: 'Add bonus' },
  allowance: { label: 'Allowance', title: 'Add bonus' },
  commission: { label: 'Commission', title: 'Add bonus' },
  deduction: { label: 'Custom deduction', title: 'Add deduction' },
};

const EARNINGS = [
  { key: 'bonus', label: 'Bonus' },
  { key: 'allowance', label: 'Allowance' },
  { key: 'commission', label: 'Commission' },
];

/** Changes one line of a pay, adds one, or takes one away. */
export function PayLineDialog(props: PayLineDialogProps) {
  return props.isOvertime ? <OvertimeForm {...props} /> : <LineForm {...props} />;
}

/** Saves what becomes of the line's place. */
const useLineActs = ({ row, window, line, onClose }: PayLineDialogProps) => {
  const { action, act } = useAction<'remove' | 'automatic' | 'never'>(sayFailure('This was not saved.'));
  const [ownPlace] = useState(newUuid);
  const place = line?.place ?? ownPlace;
  const keep = (item: ItemChoice) => payRunService.decide(row, window, { items: { [place]: item } });
  const run = (name: 'remove' | 'automatic' | 'never', work: () => Promise<unknown>) => () =>
    void act(name, async () => {
      await work();
      onClose();
    });
  return { action, keep, run };
};

function LineForm(props: PayLineDialogProps) {
  const { row, type, line, date = line?.date, onClose } = props;
  const say = useVisibleText();
  const { action, keep, run } = useLineActs(props);
  const isDeduction = type === 'deduction';
  const chargeId = line?.place.startsWith('charge:') ? line.place.slice('charge:'.length) : undefined;
  const [debt, setDebt] = useState<PayCharge>();
  const isOwn = line !== undefined && /^[0-9a-f]{8}-/.test(line.place);
  const form = useForm({
    start: {
      type: type as string,
      label: line?.label ?? NAMES[type].label,
      amount: line ? writeAmount(line.due ?? line.amount) : '',
      reason: chargeId ? '' : (line?.reason ?? ''),
      takenFrom: line?.takenFrom ?? '',
    },
    check: ({ label, amount }) => ({
      label: label.trim() ? undefined : 'Say what this is for.',
      amount: readAmount(amount) > 0 ? undefined : 'Enter an amount above zero.',
    }),
    save: (values) =>
      keep({
        type: values.type as PayItem['type'],
        label: values.label.trim(),
        amount: readAmount(values.amount),
        reason: values.reason.trim() || line?.reason,
        takenFrom: values.takenFrom || undefined,
        date,
      }),
    onSaved: onClose,
  });
  const earnings = row.payslip.lines.filter((other) => other.type !== 'deduction' && other !== line);
  const title = line ? payLineText(line.label, undefined, say) : NAMES[type].title;
  if (debt) return <LoanDialog branch={debt} people={[]} loan={debt} onClose={onClose} />;
  return (
    <FormDialog
      form={form}
      title={title}
      subtitle={date ? dayText(date) : row.employee.fullName}
      saveLabel={line ? 'Save' : NAMES[type].title}
      testID={`payroll-${isDeduction ? 'deduction' : 'bonus'}`}
      onClose={onClose}
    >
      {chargeId ? (
        <ChargeOrigin chargeId={chargeId} onChange={(debt) => form.leave(() => setDebt(debt))} />
      ) : null}
      {line && !isOwn ? null : (
        <>
          {isDeduction ? null : (
            <AdaptiveOptionSelector
              label="Kind"
              options={EARNINGS}
              {...form.selection('type')}
              onSelect={(key) => {
                const { type: before, label } = form.values;
                const isOwnName = label !== NAMES[before as keyof typeof NAMES].label;
                // A commission is no bonus on the payslip, unless somebody calls it that.
                form.change({ type: key, label: isOwnName ? label : NAMES[key as keyof typeof NAMES].label });
              }}
            />
          )}
          <TextField
            label="Payslip label"
            placeholder={isDeduction ? 'e.g. Absence, uniform, staff voucher' : 'e.g. Performance bonus'}
            selectTextOnFocus
            {...form.text('label')}
          />
        </>
      )}
      <TextField
        label="Amount (₱)"
        inputMode="decimal"
        placeholder="0.00"
        autoFocus={!line}
        {...form.text('amount')}
      />
      {chargeId ? null : (
        <TextField label="What this is for" placeholder="Reason shown on payslip" {...form.text('reason')} />
      )}
      {isDeduction && !chargeId && earnings.length > 1 ? (
        <AdaptiveOptionSelector
          label="Deduct from earning item (optional)"
          options={[
            { key: '', label: 'General deduction' },
            ...earnings.map(({ label }) => ({ key: label, label: payLineText(label, undefined, say) })),
          ]}
          {...form.selection('takenFrom')}
        />
      ) : null}
      {line ? (
        <View style={styles.acts}>
          <KitButton
            tone="secondary"
            label={isOwn ? 'Remove' : 'Leave out of this pay'}
            busy={action === 'remove'}
            onPress={run('remove', () => keep(null))}
          />
          {chargeId && line.category === 'scheduled' && !isCommissionAccount(line.place) ? (
            <KitButton
              tone="secondary"
              label="Never deduct this"
              busy={action === 'never'}
              onPress={run('never', () => payrollService.updateDeductionScheduleStatus(chargeId, 'paused'))}
            />
          ) : null}
        </View>
      ) : null}
    </FormDialog>
  );
}

function OvertimeForm(props: PayLineDialogProps) {
  const { row, line, date = line?.date ?? '', onClose } = props;
  const place = `overtime:${date}`;
  const known = line ?? row.payslip.lines.find((other) => other.place === place);
  const { action, keep, run } = useLineActs({ ...props, line: known ?? ({ place } as PayLine) });
  // Also one that was cleared: the clock gives it back.
  const isTyped = place in payStateOf(row.record).decisions.items;
  const [rules] = useState(() => payRulesOn(row.record.to));
  const day = row.payslip.days.find((other) => other.date === date);
  const anyDay = day ?? row.payslip.days[0];
  const markup =
    known?.quantity && known.rate ? known.amount / (known.quantity * known.rate) : rules.overtime;
  const amountOf = ({ hours, rate, markup: added }: Record<'hours' | 'rate' | 'markup', string>) =>
    overtimePay(readAmount(hours), readAmount(rate), 1 + readAmount(added) / 100);
  const form = useForm({
    start: {
      hours: known?.quantity ? String(known.quantity) : '',
      rate: writeAmount(known?.rate ?? anyDay?.hourlyRate ?? 0),
      markup: String(Math.round((markup - 1) * 100)),
    },
    check: ({ hours, rate }) => ({
      hours: readAmount(hours) > 0 ? undefined : 'Enter how many hours.',
      rate: readAmount(rate) > 0 ? undefined : 'Enter a base rate greater than zero',
    }),
    save: (values) =>
      keep({
        type: 'bonus',
        label: 'Overtime pay',
        amount: amountOf(values),
        quantity: readAmount(values.hours),
        rate: readAmount(values.rate),
        reason: 'Manually overridden overtime',
        date,
      }),
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title="Overtime pay"
      subtitle={dayText(date)}
      saveLabel="Save"
      testID="payroll-overtime"
      onClose={onClose}
    >
      <TextField label="Hours" inputMode="decimal" placeholder="0" autoFocus {...form.text('hours')} />
      <TextField label="Hourly rate (₱)" inputMode="decimal" {...form.text('rate')} />
      <TextField label="Markup %" inputMode="decimal" {...form.text('markup')} />
      <View>
        <AppText muted>OT earnings</AppText>
        <AppText translate={false} style={styles.amount}>
          {formatPeso(amountOf(form.values))}
        </AppText>
      </View>
      {isTyped || form.isChanged ? (
        <AppText muted>Manually overridden overtime</AppText>
      ) : known ? (
        <AppText muted>Auto-calculated from clock-out</AppText>
      ) : null}
      <View style={styles.acts}>
        {isTyped ? (
          <KitButton
            tone="secondary"
            label="Auto from clock-out"
            busy={action === 'automatic'}
            onPress={run('automatic', () => keep('automatic'))}
          />
        ) : null}
        {known ? (
          <KitButton
            tone="secondary"
            label="Clear OT"
            busy={action === 'remove'}
            onPress={run('remove', () => keep(null))}
          />
        ) : null}
      </View>
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  acts: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  amount: { fontSize: 24, lineHeight: 30, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});

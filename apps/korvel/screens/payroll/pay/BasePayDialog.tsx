import { SALARY_TYPES } from '@/apps/korvel/components/employees/staffTexts';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { SalaryType } from '@/apps/korvel/offline/employees/types';
import { payStateOf } from '@/apps/korvel/offline/payroll/payState';
import { type PayRunRow, payRunService } from '@/apps/korvel/services/payroll/payRun';
import type { PayWindow } from '@/apps/korvel/services/payroll/payWindow';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

const LABELS: Readonly<Record<SalaryType, string>> = {
  fixed_salary: 'Salary for these days',
  daily_rate: 'Rate for a day',
  hourly_rate: 'Rate for an hour',
  commission: 'Base rate',
};

/** Somebody who lives on commission has no base pay to open. */
const BASES = SALARY_TYPES.filter(({ key }) => key !== 'commission');

export interface BasePayDialogProps {
  row: PayRunRow;
  window: PayWindow;
  onClose: () => void;
}

/** Sets what somebody is paid by in this pay alone. Their file stays as it is. */
export function BasePayDialog({ row, window, onClose }: BasePayDialogProps) {
  const { employee, payslip, record } = row;
  const { decisions } = payStateOf(record);
  const known = {
    salaryType: decisions.salaryType ?? employee.salaryType ?? 'fixed_salary',
    rate: writeAmount(payslip.lines.find(({ type }) => type === 'base')?.rate ?? 0),
  };
  const form = useForm({
    start: { ...known, quantity: String(decisions.quantity ?? 1), notes: decisions.notes ?? '' },
    check: ({ salaryType, rate, quantity }) => ({
      rate: readAmount(rate) > 0 ? undefined : 'Enter a base rate greater than zero',
      quantity:
        salaryType !== 'fixed_salary' || readAmount(quantity) > 0
          ? undefined
          : 'Enter how many salaries: 0.5 is half of one.',
    }),
    save: ({ rate }, { salaryType, quantity, notes, ...changed }) =>
      payRunService.decide(row, window, {
        decisions: {
          ...(salaryType && { salaryType }),
          // A field that is not typed goes on following their file.
          ...((salaryType || changed.rate) && { rate: readAmount(rate) }),
          ...(quantity && { quantity: readAmount(quantity) }),
          ...(notes !== undefined && { notes: notes.trim() }),
        },
      }),
    onSaved: onClose,
  });
  const { salaryType } = form.values;
  return (
    <FormDialog
      form={form}
      title="Base pay"
      subtitle={employee.fullName}
      asTyped="subtitle"
      saveLabel="Save"
      onClose={onClose}
    >
      <AdaptiveOptionSelector
        label="Paid how"
        options={BASES}
        selectedKey={salaryType}
        // A salary is no rate for a day.
        onSelect={(next) =>
          form.change({
            salaryType: next as SalaryType,
            rate: next === known.salaryType ? known.rate : '',
          })
        }
      />
      <MoneyField label={LABELS[salaryType]} autoFocus selectTextOnFocus {...form.text('rate')} />
      {salaryType === 'fixed_salary' ? (
        <TextField label="How many salaries" inputMode="decimal" {...form.text('quantity')} />
      ) : null}
      <TextField label="Note" {...form.text('notes')} />
      <AppText muted>It holds for this pay only.</AppText>
    </FormDialog>
  );
}

import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { SalaryType } from '@/apps/korvel/offline/employees/records';
import { payStateOf } from '@/apps/korvel/offline/payroll/payState';
import { type PayRunRow, payRunService } from '@/apps/korvel/services/payroll/payRun';
import type { PayWindow } from '@/apps/korvel/services/payroll/payWindow';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';

const LABELS: Readonly<Record<SalaryType, string>> = {
  fixed_salary: 'Salary for these days (₱)',
  daily_rate: 'Rate for a day (₱)',
  hourly_rate: 'Rate for an hour (₱)',
  commission: 'Base rate (₱)',
};

export interface BasePayDialogProps {
  row: PayRunRow;
  window: PayWindow;
  onClose: () => void;
}

/** What somebody is paid by in this pay alone. Their file stays as it is. */
export function BasePayDialog({ row, window, onClose }: BasePayDialogProps) {
  const { employee, payslip, record } = row;
  const { salaryType = employee.salaryType ?? 'fixed_salary' } = payStateOf(record).decisions;
  const form = useForm({
    start: { rate: writeAmount(payslip.lines.find(({ type }) => type === 'base')?.rate ?? 0) },
    check: ({ rate }) => ({
      rate: readAmount(rate) > 0 ? undefined : 'Enter a base rate greater than zero',
    }),
    save: ({ rate }) => payRunService.decide(row, window, { decisions: { rate: readAmount(rate) } }),
    onSaved: onClose,
  });
  return (
    <FormDialog form={form} title="Base pay" subtitle={employee.fullName} saveLabel="Save" onClose={onClose}>
      <TextField
        label={LABELS[salaryType]}
        inputMode="decimal"
        autoFocus
        selectTextOnFocus
        {...form.text('rate')}
      />
      <AppText muted>It holds for this pay only.</AppText>
    </FormDialog>
  );
}

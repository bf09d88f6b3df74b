import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { loanService } from '@/apps/korvel/services/payroll/loanService';
import { readAmount } from '@/platform/values/money';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

export interface LoanDialogProps {
  branch: BranchScope;
  people: readonly Employee[];
  /** Whose loan it is, where that is known. */
  employeeId?: string;
  onClose: () => void;
}

/** Money that somebody gets now, and pays back from their pay. */
export function LoanDialog({ branch, people, employeeId = '', onClose }: LoanDialogProps) {
  const { businessId, branchId } = branch;
  const form = useForm({
    start: { employeeId, amount: '', deduction: '', reason: 'Cash advance' },
    check: (values) => ({
      employeeId: values.employeeId ? undefined : 'Choose an employee for this loan.',
      amount: readAmount(values.amount) > 0 ? undefined : 'Enter a valid loan amount.',
      deduction: readAmount(values.deduction) > 0 ? undefined : 'Enter what each payday takes of it.',
    }),
    save: (values) =>
      loanService.addLoan({
        businessId,
        branchId,
        employeeId: values.employeeId,
        amount: readAmount(values.amount),
        monthlyDeduction: readAmount(values.deduction),
        reason: values.reason,
      }),
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title="Add loan / cash advance"
      subtitle="Deducted on each payday until it is paid back."
      saveLabel="Add to payroll"
      testID="payroll-run-add-loan-modal"
      onClose={onClose}
    >
      {employeeId ? null : (
        <AdaptiveOptionSelector
          label="Employee"
          placeholder="Search and choose employee"
          options={people.map(({ id, fullName, position }) => ({
            key: id,
            label: fullName,
            isName: true,
            description: position,
          }))}
          {...form.selection('employeeId')}
        />
      )}
      <MoneyField label="Loan / advance amount" {...form.text('amount')} />
      <MoneyField label="Deduction per payroll run" {...form.text('deduction')} />
      <TextField label="Reason shown in payroll and payslip" {...form.text('reason')} />
    </FormDialog>
  );
}

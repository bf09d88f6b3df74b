import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { payrollService } from '@/apps/korvel/services/payroll/payrollService';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';

/** The money came back, or the pay was a mistake: the reason stays on record. */
export function CancelPayDialog({ row, onClose }: { row: PayRunRow; onClose: () => void }) {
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
      isDestructive
      testID={isPaid ? 'pay-history-void-modal' : 'payroll-cancel-modal'}
      onClose={onClose}
    >
      {isPaid ? <AppText>Void it only when the money came back: the whole is then paid anew.</AppText> : null}
      <TextField
        multiline
        autoFocus
        label={isPaid ? 'Reason for voiding (required)' : 'Reason for cancelling (required)'}
        {...form.longText('reason')}
      />
    </FormDialog>
  );
}

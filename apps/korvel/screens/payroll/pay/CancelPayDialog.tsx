import { ReasonDialog } from '@/apps/korvel/components/forms/ReasonDialog';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { payrollService } from '@/apps/korvel/services/payroll/payrollService';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';

/** The money came back, or the pay was a mistake: the reason stays on record. */
export function CancelPayDialog({ row, onClose }: { row: PayRunRow; onClose: () => void }) {
  const isPaid = row.status === 'paid';
  return (
    <ReasonDialog
      title={isPaid ? 'Void released payroll' : 'Cancel payroll'}
      subtitle={`${row.employee.fullName} · ${formatPeso(row.payslip.net)}`}
      label={isPaid ? 'Reason for voiding (required)' : 'Reason for cancelling (required)'}
      missing="Enter why this payroll is being cancelled."
      saveLabel={isPaid ? 'Confirm void' : 'Confirm cancel'}
      testID={isPaid ? 'pay-history-void-modal' : 'payroll-cancel-modal'}
      failedTitle="Payroll not cancelled"
      onGiven={(reason) => payrollService.cancelPayroll(row.id, reason)}
      onClose={onClose}
    >
      {isPaid ? <AppText>Void it only when the money came back: the whole is then paid anew.</AppText> : null}
    </ReasonDialog>
  );
}

import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useOwnerPinGate } from '@/apps/korvel/components/settings/useOwnerPinGate';
import type { CashDrawer } from '@/apps/korvel/offline/cash/types';
import { recordCashMovement } from '@/apps/korvel/services/cash/cashMovements';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { readAmount, roundMoney } from '@/platform/values/money';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

export interface CashMovementDialogProps {
  kind: 'in' | 'out';
  drawer: CashDrawer;
  onClose: () => void;
}

/** Cash that goes into the drawer or out of it without a sale. */
export function CashMovementDialog({ kind, drawer, onClose }: CashMovementDialogProps) {
  const isIn = kind === 'in';
  const { businessId, branchId } = drawer;
  const gate = useOwnerPinGate({ businessId, branchId, relatedRoute: '/korvel/cash' });
  const form = useForm({
    start: { amount: '', remarks: '' },
    check: ({ amount, remarks }) => ({
      amount: roundMoney(readAmount(amount)) > 0 ? undefined : 'Enter an amount above zero.',
      remarks: remarks.trim() ? undefined : 'Say what the cash was for.',
    }),
    // Stored once it answers: whatever comes after, a second press books nothing twice.
    async save({ amount, remarks }) {
      const detail = `${isIn ? 'Cash In' : 'Cash Out'} ${amount}`;
      if (!(await gate.requireOwnerPin('cash_adjustments', { detail }))) {
        throw new UserActionError('The owner has not allowed it.');
      }
      await recordCashMovement(drawer, kind, { amount: readAmount(amount), remarks });
    },
    onSaved: onClose,
    failedTitle: 'Cash movement not saved',
  });
  return (
    <FormDialog
      form={form}
      title={isIn ? 'Cash In' : 'Cash Out'}
      subtitle="Saved to this drawer and remittance history immediately."
      onClose={onClose}
      alwaysFloating
      saveLabel={isIn ? 'Save Cash In' : 'Save Cash Out'}
    >
      <MoneyField label="Amount" autoFocus {...form.text('amount')} />
      <TextField
        label="Reason / remarks"
        placeholder={isIn ? 'e.g. Added change fund' : 'e.g. Petty cash purchase'}
        {...form.text('remarks')}
      />
      {gate.pinPromptElement}
    </FormDialog>
  );
}

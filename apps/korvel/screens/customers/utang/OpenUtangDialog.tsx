import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { CreditAccount } from '@/apps/korvel/offline/customers/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { readAmount } from '@/platform/values/money';
import { isPhoneNumber } from '@/platform/values/phoneNumbers';
import { TextField } from '@/ui/forms/TextField';
import { UtangDefaults } from './UtangDefaults';

export interface OpenUtangDialogProps {
  branch: BranchScope;
  userId?: string;
  onOpened: (account: CreditAccount) => void;
  onClose: () => void;
}

/** Somebody who buys on utang for the first time, or who stood in the old notebook. */
export function OpenUtangDialog({ branch, userId, onOpened, onClose }: OpenUtangDialogProps) {
  const maySetLimit = useCan('credit.edit');
  const form = useForm({
    start: { customerName: '', customerPhone: '', limit: '' },
    check: ({ customerName, customerPhone, limit }) => ({
      customerName: customerName.trim() ? undefined : 'Enter the customer name.',
      customerPhone: isPhoneNumber(customerPhone)
        ? undefined
        : "Enter the customer's current phone number for Utang reminders.",
      limit: !limit.trim() || readAmount(limit) > 0 ? undefined : 'Enter a valid credit limit.',
    }),
    async save({ customerName, customerPhone, limit }) {
      const creditLimit = limit.trim() ? readAmount(limit) : undefined;
      const terms = { customerName, customerPhone, creditLimit, createdBy: userId };
      onOpened(await creditService.openAccount({ ...branch, ...terms }));
    },
    failedTitle: 'The account was not opened',
  });
  return (
    <FormDialog
      form={form}
      title="New utang account"
      subtitle="Somebody who is on file already is found by phone or name."
      onClose={onClose}
      alwaysFloating
      preferredHeight={420}
      saveLabel="Open account"
    >
      <TextField label="Customer name" autoFocus autoCapitalize="words" {...form.text('customerName')} />
      <TextField label="Phone" inputMode="tel" {...form.text('customerPhone')} />
      {maySetLimit ? (
        <TextField
          label="Most that may be owed"
          placeholder="As usual"
          inputMode="decimal"
          {...form.text('limit')}
        />
      ) : null}
      <UtangDefaults branch={branch} />
    </FormDialog>
  );
}

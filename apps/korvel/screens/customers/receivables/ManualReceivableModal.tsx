import { useState } from 'react';
import { CustomerField } from '@/apps/korvel/components/customers/CustomerField';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { plenboAccountingRepository } from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import type { PlenboReceivable } from '@/apps/korvel/services/quotations/receivables/receivable';
import { readAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { DateInput } from '@/ui/forms/DateInput';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

export interface ManualReceivableModalProps {
  branch: BranchScope;
  customerId?: string;
  onClose: () => void;
  onCreated: (receivable: PlenboReceivable) => void;
}

/** A debt that comes from no quotation: from the old notebook, say. */
export function ManualReceivableModal({
  branch,
  customerId = '',
  onClose,
  onCreated,
}: ManualReceivableModalProps) {
  const [key] = useState(newUuid);
  const form = useForm({
    start: { customerName: '', customerId, amount: '', dueDate: '', paymentTerms: '', reference: '' },
    check: (values) => ({
      customerName: values.customerId ? undefined : 'Choose a customer.',
      amount: readAmount(values.amount) > 0 ? undefined : 'Customer and positive amount are required.',
    }),
    async save({ amount, dueDate, customerName: _, ...values }) {
      const { receivable } = await plenboAccountingRepository.createManualReceivable({
        ...branch,
        ...values,
        key,
        amount: readAmount(amount),
        dueDate: dueDate || undefined,
      });
      onCreated(receivable);
    },
    failedTitle: 'Receivable could not be created.',
  });
  return (
    <FormDialog
      form={form}
      title="Manual customer receivable"
      onClose={onClose}
      saveLabel="Create receivable"
    >
      {customerId ? null : (
        <CustomerField
          branch={branch}
          label="Customer *"
          accessibilityLabel="Choose customer for receivable"
          name={form.values.customerName}
          customerId={form.values.customerId}
          onChange={({ customerName, customerId: id = '' }) => form.change({ customerName, customerId: id })}
          error={form.errors.customerName}
        />
      )}
      <MoneyField label="Amount *" {...form.text('amount')} />
      <DateInput label="Due date" placeholder="Choose due date" {...form.choice('dueDate')} />
      <TextField label="Reference" placeholder="What it is for" {...form.text('reference')} />
      <TextField label="Payment terms" {...form.text('paymentTerms')} />
    </FormDialog>
  );
}

import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { plenboAccountingRepository } from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import type { PlenboReceivable } from '@/apps/korvel/services/quotations/receivables/receivable';
import { readAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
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
  const { value: customers = [] } = useLoaded({
    of: branch,
    domains: ['customers'],
    load: () => customerService.listCustomers(branch),
  });
  const [key] = useState(newUuid);
  const form = useForm({
    start: { customerId, amount: '', dueDate: '', paymentTerms: '', reference: '' },
    check: (values) => ({
      customerId: values.customerId ? undefined : 'Choose a customer.',
      amount: readAmount(values.amount) > 0 ? undefined : 'Customer and positive amount are required.',
    }),
    async save({ amount, dueDate, ...values }) {
      const { receivable } = await plenboAccountingRepository.createManualReceivable({
        ...{ ...branch, ...values, key },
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
      preferredHeight={600}
      saveLabel="Create receivable"
    >
      <AdaptiveOptionSelector
        label="Customer *"
        accessibilityLabel="Choose customer for receivable"
        placeholder="Search and choose a customer"
        options={customers.map(({ id, customerName, phone, email }) => ({
          key: id,
          label: customerName,
          description: phone || email,
        }))}
        {...form.selection('customerId')}
      />
      <MoneyField label="Amount *" {...form.text('amount')} />
      <DateInput label="Due date" placeholder="Choose due date" {...form.choice('dueDate')} />
      <TextField label="Reference" placeholder="What it is for" {...form.text('reference')} />
      <TextField label="Payment terms" {...form.text('paymentTerms')} />
    </FormDialog>
  );
}

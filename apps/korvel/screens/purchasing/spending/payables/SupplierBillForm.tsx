import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Bill } from '@/apps/korvel/services/purchasing/billService';
import { supplierBills } from '@/apps/korvel/services/purchasing/supplierBills';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { readAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { DateInput } from '@/ui/forms/DateInput';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

interface SupplierBillFormProps {
  branch: BranchScope;
  onClose: () => void;
  onCreated: (bill: Bill) => void;
}

export function SupplierBillForm({ branch, onClose, onCreated }: SupplierBillFormProps) {
  const [key] = useState(newUuid);
  const form = useForm({
    start: {
      supplierName: '',
      billNumber: '',
      amount: '',
      billDate: philippineBusinessDate(),
      dueDate: '',
      description: '',
      contactName: '',
      phone: '',
      email: '',
    },
    check: ({ supplierName, billNumber, amount, billDate }) => ({
      supplierName: supplierName.trim() ? undefined : 'Enter the supplier name.',
      billNumber: billNumber.trim() ? undefined : 'Enter the number on the bill.',
      amount: readAmount(amount) > 0 ? undefined : 'Please enter a valid amount.',
      billDate: billDate ? undefined : 'Choose the date of the bill.',
    }),
    save: async ({ amount, dueDate, ...typed }) =>
      onCreated(
        await supplierBills.create({
          ...branch,
          ...typed,
          key,
          amount: readAmount(amount),
          dueDate: dueDate || undefined,
        }),
      ),
    failedTitle: 'Bill could not be created.',
  });
  return (
    <FormDialog form={form} title="New supplier bill" onClose={onClose} saveLabel="Create supplier bill">
      <TextField label="Supplier *" autoCapitalize="words" {...form.text('supplierName')} />
      <TextField label="Supplier bill number *" autoCapitalize="characters" {...form.text('billNumber')} />
      <MoneyField label="Amount *" {...form.text('amount')} />
      <DateInput label="Bill date" {...form.choice('billDate')} />
      <DateInput label="Due date" placeholder="Choose due date" {...form.choice('dueDate')} />
      <TextField label="Description" {...form.text('description')} />
      <TextField label="Contact name" autoCapitalize="words" {...form.text('contactName')} />
      <TextField label="Phone" inputMode="tel" {...form.text('phone')} />
      <TextField label="Email" inputMode="email" autoCapitalize="none" {...form.text('email')} />
    </FormDialog>
  );
}

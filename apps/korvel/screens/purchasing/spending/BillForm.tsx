import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { billService } from '@/apps/korvel/services/purchasing/billService';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { readAmount, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { DateInput } from '@/ui/forms/DateInput';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { BILL_CATEGORIES, FREQUENCIES } from './billTexts';

const CATEGORIES = BILL_CATEGORIES.map(({ name }) => ({ key: name, label: name }));
const OFTEN = Object.entries(FREQUENCIES).map(([key, label]) => ({ key, label }));

export function BillForm({ branch, onClose }: { branch: BranchScope; onClose: () => void }) {
  const form = useForm({
    start: {
      name: '',
      amount: '',
      dueDate: philippineBusinessDate(),
      category: 'Other',
      isRecurring: false,
      frequency: 'monthly',
      notes: '',
    },
    check: ({ name, amount, dueDate }) => ({
      name: name.trim() ? undefined : 'Please enter a bill name.',
      amount: roundMoney(readAmount(amount)) > 0 ? undefined : 'Please enter a valid amount.',
      dueDate: /^\d{4}-\d{2}-\d{2}$/.test(dueDate) ? undefined : 'Choose a valid due date from the calendar.',
    }),
    save: ({ amount, frequency, ...bill }) =>
      billService.addBill({
        ...branch,
        ...bill,
        amount: readAmount(amount),
        frequency: bill.isRecurring ? frequency : undefined,
      }),
    onSaved: onClose,
    failedTitle: 'The bill was not saved',
  });
  const { isRecurring } = form.values;
  return (
    <FormDialog form={form} title="Add bill" onClose={onClose} saveLabel="Save bill">
      <TextField
        label="Bill name"
        placeholder="e.g. Meralco, November"
        autoFocus
        autoCapitalize="sentences"
        {...form.text('name')}
      />
      <MoneyField label="Amount" {...form.text('amount')} />
      <DateInput label="Due date" {...form.choice('dueDate')} />
      <AdaptiveOptionSelector label="Category" options={CATEGORIES} {...form.selection('category')} />
      <CheckRow
        label="It comes again and again"
        checked={isRecurring}
        onChange={(is) => form.change({ isRecurring: is })}
      />
      {isRecurring ? (
        <>
          <AdaptiveOptionSelector label="How often" options={OFTEN} {...form.selection('frequency')} />
          <AppText muted>Each time it comes, add it again: the next one is not added by itself.</AppText>
        </>
      ) : null}
      <TextField label="Note (optional)" {...form.text('notes')} />
    </FormDialog>
  );
}

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { EXPENSE_CATEGORIES } from '@/apps/korvel/offline/purchasing/expenseCategories';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { attachReceipt } from '@/apps/korvel/services/purchasing/expenseReceipts';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { readAmount, roundMoney } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { DateInput } from '@/ui/forms/DateInput';
import { fieldLook } from '@/ui/forms/fieldLook';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { PaymentFields, paymentOf, startOfPayment, useCashSources, wrongPayment } from './PaymentFields';
import { ReceiptInput } from './ReceiptInput';

export interface ExpenseFormProps {
  branch: BranchScope;
  onClose: () => void;
  onSaved: () => void;
}

/** Opens with today and cash: most only need the amount, a category and a word. */
export function ExpenseForm({ branch, onClose, onSaved }: ExpenseFormProps) {
  // A second press after an answer that got lost enters nothing twice.
  const [id] = useState(newUuid);
  const { usual } = useCashSources(branch);
  const form = useForm({
    start: {
      amount: '',
      categoryId: '',
      description: '',
      date: philippineBusinessDate(),
      paidBy: '',
      ...startOfPayment,
      receipt: '',
    },
    check: ({ amount, categoryId, description, ...payment }) => ({
      amount: roundMoney(readAmount(amount)) > 0 ? undefined : 'Enter a valid expense amount.',
      categoryId: categoryId ? undefined : 'Select a category for this expense.',
      description: description.trim() ? undefined : 'Add a short description for this expense.',
      ...wrongPayment(payment),
    }),
    async save({ amount, categoryId, description, date, paidBy, receipt, ...payment }) {
      const category = EXPENSE_CATEGORIES.find((known) => known.id === categoryId);
      const expense = await expenseService.addExpense({
        ...branch,
        ...paymentOf(payment, usual),
        id,
        amount: readAmount(amount),
        categoryId,
        categoryName: category?.name ?? '',
        date: date || philippineBusinessDate(),
        description: description.trim(),
        paidBy: paidBy.trim() || undefined,
      });
      if (receipt) await attachReceipt(expense, receipt);
    },
    onSaved,
    failedTitle: 'The expense was not saved',
  });
  return (
    <FormDialog form={form} title="Add expense" onClose={onClose} saveLabel="Save expense">
      <MoneyField label="Amount" autoFocus textStyle={styles.amount} {...form.text('amount')} />
      <View style={styles.field}>
        <AppText style={fieldLook.label}>Category</AppText>
        <FormField form={form} name="categoryId">
          {({ value, onChange }) => (
            <View role="radiogroup" style={atoms.wrap}>
              {EXPENSE_CATEGORIES.map(({ id: key, name, color }) => (
                <Tappable
                  key={key}
                  role="radio"
                  aria-checked={value === key}
                  onPress={() => onChange(key)}
                  style={[
                    styles.chip,
                    value === key && { borderColor: color, backgroundColor: `${color}18` },
                  ]}
                >
                  <View style={[styles.dot, { backgroundColor: color }]} />
                  <AppText style={styles.chipText}>{name}</AppText>
                </Tappable>
              ))}
            </View>
          )}
        </FormField>
      </View>
      <TextField
        label="Description"
        placeholder="e.g. Gas for the tricycle"
        autoCapitalize="sentences"
        {...form.text('description')}
      />
      <DateInput label="Date" {...form.choice('date')} />
      <PaymentFields
        branch={branch}
        context="expense"
        values={form.values}
        amount={readAmount(form.values.amount)}
        method={form.selection('method')}
        cashSource={form.selection('cashSource')}
        notes={form.text('paymentNotes')}
      />
      <TextField label="Who paid (optional)" autoCapitalize="words" {...form.text('paidBy')} />
      <ReceiptInput uri={form.values.receipt} onChange={(receipt) => form.change({ receipt })} />
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  amount: { fontSize: 22, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  field: { gap: 5 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 40,
    paddingHorizontal: spacing.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.pill,
    backgroundColor: colors.surface,
  },
  chipText: { fontSize: fontSize.body, fontWeight: fontWeight.medium },
  dot: { width: 8, height: 8, borderRadius: radii.pill },
});

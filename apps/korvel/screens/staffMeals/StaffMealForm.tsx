import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useMealPin } from '@/apps/korvel/components/pos/checkout/useMealPin';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { readNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { recordStaffVoucher, type StaffFoodVoucher } from '@/apps/korvel/services/pos/payments/staffVouchers';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitSwitch } from '@/ui/kit/KitSwitch';

const KINDS = [
  { key: 'employer_allowance', label: 'Employer Allowance' },
  { key: 'staff_charge', label: 'Staff Payable' },
];

interface StaffMealFormProps {
  scope: BranchScope;
  vertical: BusinessVerticalId;
  employees: readonly Employee[];
  onClose: () => void;
}

/** Writes down what somebody of the staff ate, by its worth, and who pays for it. */
export function StaffMealForm({ scope, vertical, employees, onClose }: StaffMealFormProps) {
  const { agree, prompt } = useMealPin(scope);
  const form = useForm({
    start: {
      key: newUuid(),
      employee: '',
      kind: 'employer_allowance',
      amount: '',
      deducts: false,
      notes: '',
    },
    failedTitle: 'Voucher not saved',
    check: ({ employee, amount }) => ({
      employee: employee ? undefined : 'Choose a staff member.',
      amount: readNumber(amount) > 0 ? undefined : 'Enter the meal amount.',
    }),
    async save({ key, employee: id, kind, amount, deducts, notes }) {
      const employee = employees.find((each) => each.id === id);
      if (!employee) return;
      const accountingKind = kind as StaffFoodVoucher['accountingKind'];
      // Somebody who turns away from the PIN has not saved the meal: the service says so.
      if (accountingKind === 'staff_charge') {
        await agree({ employeeId: id, employeeName: employee.fullName });
      }
      await recordStaffVoucher({
        ...scope,
        key,
        businessVertical: vertical,
        employee,
        accountingKind,
        amount: readNumber(amount),
        deductsOnPayroll: deducts,
        notes: notes.trim() || undefined,
      });
    },
    onSaved: onClose,
  });
  const { values, change, text, selection } = form;
  return (
    <>
      <FormDialog title="Add Staff Meal" saveLabel="Save Staff Voucher" form={form} onClose={onClose}>
        <AdaptiveOptionSelector
          label="Employee"
          minWidth={0}
          options={employees.map(({ id, fullName }) => ({ key: id, label: fullName, isName: true }))}
          {...selection('employee')}
        />
        <AdaptiveOptionSelector
          label="Who pays"
          accessibilityLabel="Staff voucher accounting"
          minWidth={0}
          options={KINDS}
          {...selection('kind')}
          onSelect={(kind) => change({ kind, deducts: kind === 'staff_charge' && values.deducts })}
        />
        <MoneyField label="Meal amount" {...text('amount')} />
        {values.kind === 'staff_charge' ? (
          <View style={atoms.lineMd}>
            <View style={atoms.words}>
              <AppText style={atoms.semibold}>Deduct on payroll</AppText>
              <AppText muted variant="caption">
                Creates a one-time deduction linked to this voucher.
              </AppText>
            </View>
            <KitSwitch
              name="Deduct on payroll"
              value={values.deducts}
              onChange={(deducts) => change({ deducts })}
            />
          </View>
        ) : null}
        <TextField label="Meal / allocation notes" multiline {...form.longText('notes')} />
      </FormDialog>
      {prompt}
    </>
  );
}

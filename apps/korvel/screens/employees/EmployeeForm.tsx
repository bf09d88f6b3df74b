import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  EMPLOYEE_STATUS,
  EMPLOYMENT_TYPES,
  PAY_SCHEDULES,
  SALARY_TYPES,
} from '@/apps/korvel/components/employees/staffTexts';
import { WeekdayPicker } from '@/apps/korvel/components/employees/WeekdayPicker';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type EmployeePatch, employeeService } from '@/apps/korvel/services/employees/employeeService';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { DateInput } from '@/ui/forms/DateInput';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';
import { spacing } from '@/ui/tokens';

const STATUSES = Object.entries(EMPLOYEE_STATUS).map(([key, { label }]) => ({ key, label }));

const ROLES = [
  { key: 'cashier', label: 'Cashier' },
  { key: 'customer_service', label: 'Customer Service' },
  { key: 'vertical_operator', label: 'Service Provider' },
  { key: 'schedule_supervisor', label: 'Schedule Supervisor' },
];
const MANAGER = { key: 'branch_sales_manager', label: 'Branch Manager' };

export interface EmployeeFormProps {
  branch: BranchScope;
  /** Absent: somebody new. */
  employee?: Employee;
  /** Whoever is no owner makes nobody a manager. */
  isOwner: boolean;
  onSaved: (employee: Employee) => void;
  onClose: () => void;
}

const valuesOf = (employee: Employee | undefined) => ({
  fullName: employee?.fullName ?? '',
  position: employee?.position ?? '',
  phone: employee?.phone ?? '',
  email: employee?.email ?? '',
  role: employee?.appRole ?? employee?.role ?? 'cashier',
  appRoleEnabled: employee?.appRoleEnabled ?? false,
  status: employee?.status ?? 'active',
  employmentType: employee?.employmentType ?? 'full_time',
  hireDate: employee?.hireDate ?? philippineBusinessDate(),
  shiftStart: employee?.shiftStart ?? '',
  shiftEnd: employee?.shiftEnd ?? '',
  workingWeekdays: employee?.workingWeekdays ?? [1, 2, 3, 4, 5, 6],
  attendanceEnabled: employee?.attendanceEnabled ?? true,
  payrollEnabled: employee?.payrollEnabled ?? true,
  salaryType: employee?.salaryType ?? 'daily_rate',
  salaryAmount: employee?.salaryAmount === undefined ? '' : writeAmount(employee.salaryAmount),
  paySchedule: employee?.paySchedule ?? 'semi_monthly',
  birthday: employee?.birthday ?? '',
  address: employee?.address ?? '',
  emergencyContactName: employee?.emergencyContactName ?? '',
  emergencyContactPhone: employee?.emergencyContactPhone ?? '',
  notes: employee?.notes ?? '',
});
type Values = ReturnType<typeof valuesOf>;

/** An amount is nothing without what it is paid for: where nobody has chosen that, what the form shows is meant. */
const payOf = ({ salaryAmount, salaryType, paySchedule }: Values, known: Employee): Partial<Values> => ({
  ...(salaryAmount && !known.salaryType && { salaryType }),
  ...(salaryAmount && !known.paySchedule && { paySchedule }),
});

function patchOf({ salaryAmount, payrollEnabled, role, ...entered }: Partial<Values>): EmployeePatch {
  const cleared = Object.entries(entered).map(([field, value]) => [
    field,
    typeof value === 'string' ? value.trim() || undefined : value,
  ]);
  return {
    ...(Object.fromEntries(cleared) as EmployeePatch),
    ...(role && { role: role as KorvelRole, appRole: role as KorvelRole }),
    ...(payrollEnabled !== undefined && { payrollEnabled, payrollVisible: payrollEnabled }),
    ...(salaryAmount !== undefined && {
      salaryAmount: salaryAmount.trim() ? readAmount(salaryAmount) : undefined,
    }),
  };
}

/** Who somebody is, when they work and what they earn. A name is enough. */
export function EmployeeForm({ branch, employee, isOwner, onSaved, onClose }: EmployeeFormProps) {
  const form = useForm({
    start: valuesOf(employee),
    check: ({ fullName, salaryAmount, email }) => ({
      fullName: fullName.trim() ? undefined : 'Enter the name of the employee.',
      email:
        !email.trim() || isEmailAddress(email.trim())
          ? undefined
          : 'Enter a valid email address or leave it blank.',
      salaryAmount:
        salaryAmount.trim() && !(readAmount(salaryAmount) >= 0) ? 'Enter an amount in pesos.' : undefined,
    }),
    async save(values, changed) {
      if (employee) {
        // Whoever is let in is let in as something.
        const access = changed.appRoleEnabled === undefined ? {} : { role: values.role };
        const patch = patchOf({ ...payOf(values, employee), ...changed, ...access });
        onSaved(await employeeService.updateEmployee(employee.id, patch));
        return;
      }
      const { fullName } = values;
      const role = values.role as KorvelRole;
      onSaved(await employeeService.createEmployee({ ...patchOf(values), ...branch, role, fullName }));
    },
    failedTitle: 'Employee was not saved',
  });
  const { values } = form;
  return (
    <FormDialog
      form={form}
      title={employee ? 'Edit employee' : 'New employee'}
      onClose={onClose}
      maxWidth={560}
      preferredHeight={760}
      saveLabel="Save employee"
    >
      <TextField label="Name" autoFocus={!employee} autoCapitalize="words" {...form.text('fullName')} />
      <TextField label="Position" autoCapitalize="words" {...form.text('position')} />
      <TextField label="Phone" inputMode="tel" {...form.text('phone')} />
      <TextField label="Email" inputMode="email" autoCapitalize="none" {...form.text('email')} />
      <Part title="In the app">
        <CheckRow
          label="May use the app"
          checked={values.appRoleEnabled}
          onChange={(appRoleEnabled) => form.change({ appRoleEnabled })}
        />
        <AdaptiveOptionSelector
          label="Role"
          options={isOwner || employee?.role === MANAGER.key ? [...ROLES, MANAGER] : ROLES}
          {...form.selection('role')}
        />
      </Part>
      <Part title="Work">
        <AdaptiveOptionSelector label="Status" options={STATUSES} {...form.selection('status')} />
        <AdaptiveOptionSelector
          label="Employment"
          options={EMPLOYMENT_TYPES}
          {...form.selection('employmentType')}
        />
        <DateInput label="Hired on" {...form.choice('hireDate')} />
        <View style={atoms.wrap}>
          <TimeDropdown label="Shift begins" allowClear {...form.choice('shiftStart')} />
          <TimeDropdown label="Shift ends" allowClear {...form.choice('shiftEnd')} />
        </View>
        <WeekdayPicker
          label="Workdays"
          value={values.workingWeekdays}
          onChange={(workingWeekdays) => form.change({ workingWeekdays })}
        />
        <CheckRow
          label="Clocks in and out"
          checked={values.attendanceEnabled}
          onChange={(attendanceEnabled) => form.change({ attendanceEnabled })}
        />
      </Part>
      <Part title="Pay">
        <CheckRow
          label="Paid through payroll"
          checked={values.payrollEnabled}
          onChange={(payrollEnabled) => form.change({ payrollEnabled })}
        />
        {values.payrollEnabled ? (
          <>
            <AdaptiveOptionSelector
              label="Paid how"
              options={SALARY_TYPES}
              {...form.selection('salaryType')}
            />
            <MoneyField label="Rate in pesos" {...form.text('salaryAmount')} />
            <AdaptiveOptionSelector
              label="Payday"
              options={PAY_SCHEDULES}
              {...form.selection('paySchedule')}
            />
          </>
        ) : null}
      </Part>
      <Part title="Personal">
        <DateInput label="Birthday" allowClear {...form.choice('birthday')} />
        <TextField label="Address" {...form.text('address')} />
        <TextField
          label="Whom to call in an emergency"
          autoCapitalize="words"
          {...form.text('emergencyContactName')}
        />
        <TextField label="Their phone" inputMode="tel" {...form.text('emergencyContactPhone')} />
        <TextField label="Notes" multiline {...form.longText('notes')} />
      </Part>
    </FormDialog>
  );
}

function Part({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.part}>
      <AppText variant="heading">{title}</AppText>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  part: { gap: spacing.sm, marginTop: spacing.sm },
});

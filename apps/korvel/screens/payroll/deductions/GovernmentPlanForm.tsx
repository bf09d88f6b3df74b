import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { GovernmentPlanEditor } from '@/apps/korvel/components/payroll/GovernmentPlanEditor';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import {
  estimateOf,
  governmentPlanDraftOf,
  governmentPlanFromDraft,
  monthlySalaryOf,
  validateGovernmentPlan,
} from '@/apps/korvel/services/payroll/governmentPlan';
import type { GovernmentDeductionPlan } from '@/apps/korvel/services/payroll/monthlyShare';
import { saveStaffFile } from '@/apps/korvel/services/payroll/saveStaffFile';

export interface GovernmentPlanFormProps {
  employee: Employee;
  onClose: () => void;
}

/** Sets what of somebody's pay goes to SSS, PhilHealth, Pag-IBIG and the BIR, and when. */
export function GovernmentPlanForm({ employee, onClose }: GovernmentPlanFormProps) {
  const monthly = monthlySalaryOf(employee);
  const known = employee.governmentDeductionPlan as GovernmentDeductionPlan | undefined;
  const form = useForm({
    start: { plan: governmentPlanDraftOf(known, monthly) },
    check: ({ plan }) => ({
      plan:
        validateGovernmentPlan(plan) ??
        (estimateOf(governmentPlanFromDraft(plan, monthly).declaredMonthlySalary ?? 0).employeeTotal > 0
          ? undefined
          : 'The current government deduction estimate is zero for this salary basis.'),
    }),
    save: ({ plan }) =>
      saveStaffFile(employee, {
        governmentDeductionsEnabled: true,
        governmentDeductionPlan: governmentPlanFromDraft(plan, monthly),
      }),
    onSaved: onClose,
    failedTitle: 'Government deductions not saved',
  });
  return (
    <FormDialog
      form={form}
      title="Government deductions"
      subtitle={employee.fullName}
      asTyped="subtitle"
      saveLabel="Save government deductions"
      maxWidth={520}
      onClose={onClose}
    >
      <FormField form={form} name="plan">
        {({ value, onChange }) => (
          <GovernmentPlanEditor value={value} onChange={onChange} monthlySalary={monthly} />
        )}
      </FormField>
    </FormDialog>
  );
}

import { isWorking } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { type EmployeePatch, employeeService } from './employeeService';

/** How somebody takes part in the payroll. It is their own record that says so: there is no second one to disagree with it. */
export type PayrollSetup = Pick<
  EmployeePatch,
  | 'userAccountId'
  | 'role'
  | 'assignedBranchIds'
  | 'employmentType'
  | 'status'
  | 'hireDate'
  | 'payrollEnabled'
  | 'payrollVisible'
  | 'salaryType'
  | 'salaryAmount'
  | 'allowanceAmount'
  | 'deductionAmount'
  | 'paySchedule'
  | 'cashAdvanceDeduction'
  | 'payslipVisible'
>;

const SALARY = [
  'salaryType',
  'salaryAmount',
  'allowanceAmount',
  'deductionAmount',
  'paySchedule',
  'cashAdvanceDeduction',
  'payslipVisible',
] as const;
const EMPLOYMENT = ['employmentType', 'status', 'hireDate', 'assignedBranchIds'] as const;

const isIn = ({ payrollEnabled, payrollVisible }: Employee) => Boolean(payrollEnabled || payrollVisible);
const differs = (before: Employee, after: Employee, fields: ReadonlyArray<keyof Employee>) =>
  fields.some((field) => JSON.stringify(before[field] ?? null) !== JSON.stringify(after[field] ?? null));

/** What the payroll has to know of a change, in the words of its audit trail. */
export function payrollChangesOf(before: Employee, after: Employee): string[] {
  if (!isIn(before) && isIn(after)) return ['employee_linked_to_payroll', 'salary_setup_changed'];
  const word = (value: boolean | undefined) => (value ? 'enabled' : 'disabled');
  return [
    differs(before, after, ['payrollEnabled']) && `payroll_${word(after.payrollEnabled)}`,
    differs(before, after, ['payrollVisible']) && `payroll_visibility_${word(after.payrollVisible)}`,
    differs(before, after, SALARY) && 'salary_setup_changed',
    differs(before, after, EMPLOYMENT) && 'employment_updated',
    differs(before, after, ['role']) && 'role_changed_affecting_payroll',
  ].filter((change) => change !== false);
}

export const payrollUserLinkService = {
  /** Who is paid in this branch. */
  list: async (businessId: string, branchId: string): Promise<Employee[]> =>
    (await employeeService.listAllEmployees(businessId, branchId)).filter(isIn),

  async upsert(employeeId: string, setup: PayrollSetup): Promise<Employee> {
    const session = await getKorvelSession();
    return employeeService.updateEmployee(employeeId, setup, async ({ before, after }, together) => {
      const changes = payrollChangesOf(before, after);
      if (changes.length === 0) return;
      const event = {
        eventType: `payroll.${changes[0]}`,
        module: 'Payroll',
        action: 'Payroll setup changed',
        summary: `Payroll setup updated for ${after.fullName}.`,
        businessId: after.businessId,
        branchId: after.branchId,
        entityType: 'employee',
        entityId: after.id,
        relatedRoute: '/korvel/payroll',
        actor: { id: session?.userId, email: session?.email, role: session?.role },
        source: 'local_offline' as const,
        priority: 'important' as const,
        after: { changes },
      };
      await mutationAuditService.record(event, together);
    });
  },

  /** Gives whoever is paid and has no terms yet the usual ones. */
  async ensureLinksForEmployees(employees: readonly Employee[]): Promise<Employee[]> {
    const linked: Employee[] = [];
    for (const employee of employees) {
      if (!isIn(employee) || !isWorking(employee)) continue;
      const { id, salaryType = 'fixed_salary', paySchedule = 'semi_monthly' } = employee;
      const isComplete = employee.salaryType && employee.paySchedule;
      linked.push(
        isComplete ? employee : await payrollUserLinkService.upsert(id, { salaryType, paySchedule }),
      );
    }
    return linked;
  },
};

import type { Employee } from '@/apps/korvel/offline/employees/types';

const SALARY = [
  'salaryType',
  'salaryAmount',
  'allowanceAmount',
  'deductionAmount',
  'paySchedule',
  'cashAdvanceDeduction',
  'payslipVisible',
] as const;
const EMPLOYMENT = [
  'employmentType',
  'status',
  'hireDate',
  'separationDate',
  'timesAway',
  'assignedBranchIds',
] as const;

const isIn = ({ payrollEnabled }: Employee) => payrollEnabled === true;
const differs = (before: Employee, after: Employee, fields: ReadonlyArray<keyof Employee>) =>
  fields.some((field) => JSON.stringify(before[field] ?? null) !== JSON.stringify(after[field] ?? null));

/** Lists what the payroll has to know of a change, in the words of its audit trail. */
export function payrollChangesOf(before: Employee, after: Employee): string[] {
  if (!isIn(before) && !isIn(after)) return [];
  if (!isIn(before) && isIn(after)) return ['employee_linked_to_payroll', 'salary_setup_changed'];
  const word = (value: boolean | undefined) => (value ? 'enabled' : 'disabled');
  return [
    differs(before, after, ['payrollEnabled']) && `payroll_${word(after.payrollEnabled)}`,
    differs(before, after, SALARY) && 'salary_setup_changed',
    differs(before, after, EMPLOYMENT) && 'employment_updated',
    differs(before, after, ['role']) && 'role_changed_affecting_payroll',
  ].filter((change) => change !== false);
}

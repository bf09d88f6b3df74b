/*
 * Releases a pay run for the previous half-month and then records what three employees owe. The
 * pay run comes first, so the loan and the deductions are added only after it has been released.
 * Nothing is written if the branch has pay periods already or fewer than three employees.
 */
import { payPeriods } from '@/apps/korvel/offline/payroll/payRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { loanService } from '@/apps/korvel/services/payroll/loanService';
import { payRunService } from '@/apps/korvel/services/payroll/payRun';
import { payrollService } from '@/apps/korvel/services/payroll/payrollService';
import { payWindowOn, windowBefore } from '@/apps/korvel/services/payroll/payWindow';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';

/** A pay run that went out, and what staff still owe: a loan, a uniform, a meal that a till has charged. */
export async function paySome(branch: BranchScope): Promise<void> {
  if ((await payPeriods.count(branch)) > 0) return;
  const [first, second, third] = await employeeService.listEmployees(branch.businessId, branch.branchId);
  if (!first || !second || !third) return;
  // Finds the semi-monthly window that holds today and steps back one, so the run covers a window
  // that has ended.
  const before = windowBefore(payWindowOn(philippineBusinessDate(), 'semi_monthly'));
  const { rows } = await payRunService.list([branch], before);
  // Rows that aren't ready are left out before the first twelve are taken.
  await payRunService.release(rows.filter(({ isReady }) => isReady).slice(0, 12), before, { method: 'cash' });
  // 6000 at 500 a month takes twelve months to pay off.
  await loanService.addLoan({
    ...branch,
    employeeId: first.id,
    amount: 6000,
    monthlyDeduction: 500,
    reason: 'Cash advance',
  });
  // Meal labels carry the date, yesterday's and that of the day before, so each shows which day it
  // was charged for.
  for (const [label, amount, employeeId] of [
    ['Uniform', 450, second.id],
    [`Staff meal · ${businessDateIn(-1)}`, 85, first.id],
    [`Staff meal · ${businessDateIn(-2)}`, 110, third.id],
  ] as const) {
    await payrollService.createDeductionSchedule({
      ...branch,
      employeeId,
      label,
      amount,
      frequency: 'one_time',
    });
  }
}

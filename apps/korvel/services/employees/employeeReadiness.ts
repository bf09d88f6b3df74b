import { isOnPayroll } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';

export interface EmployeeReadiness {
  /** The steps that are still to be set up, attendance first. */
  missing: readonly string[];
  isReady: boolean;
  /** The part of the form where the first of them is set up. */
  place?: 'status' | 'attendance' | 'pay';
}

/** Whether somebody can clock in and be paid as they should. */
export function employeeReadiness(employee: Employee): EmployeeReadiness {
  const { status, salaryType, salaryAmount = 0, paySchedule, payrollScheduleRule: rule } = employee;
  const isCommission = salaryType === 'commission';
  const isByWeekday = paySchedule === 'weekly' || paySchedule === 'daily';
  const payDays = isByWeekday ? rule?.weekdays : rule?.datesOfMonth;
  const clocks = employee.attendanceEnabled === true;
  const checks: ReadonlyArray<[isMissing: boolean, text: string]> = [
    [status !== 'active', 'Set employee status to Active'],
    [clocks && !employee.workingWeekdays?.length, 'Choose scheduled working days'],
    [clocks && !employee.shiftStart?.trim(), 'Enter shift start time'],
    [clocks && !employee.shiftEnd?.trim(), 'Enter shift end time'],
    [!isOnPayroll(employee), 'Turn on Payroll'],
    [!salaryType, 'Choose salary type'],
    [!isCommission && salaryAmount <= 0, 'Enter a base rate greater than zero'],
    [!isCommission && !paySchedule, 'Choose a pay schedule'],
    [
      !isCommission && paySchedule !== undefined && !payDays?.length,
      isByWeekday ? 'Choose payroll weekday(s)' : 'Choose payroll date(s)',
    ],
  ];
  const missing = checks.filter(([isMissing]) => isMissing).map(([, text]) => text);
  const first = checks.findIndex(([isMissing]) => isMissing);
  if (first < 0) return { missing, isReady: true };
  return { missing, isReady: false, place: first === 0 ? 'status' : first < 4 ? 'attendance' : 'pay' };
}

import { lastWordOnLeave } from '@/apps/korvel/offline/attendance/paidLeave';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { personnelFiles, staffRecords } from './staffRecords';
import type { Employee, PersonnelFile } from './types';

const OF_FILE: Readonly<Record<keyof PersonnelFile, true>> = {
  digitalIdToken: true,
  salaryType: true,
  salaryAmount: true,
  paySchedule: true,
  payrollScheduleRule: true,
  allowanceAmount: true,
  deductionAmount: true,
  cashAdvanceDeduction: true,
  payslipVisible: true,
  thirteenthMonthBonusEnabled: true,
  governmentDeductionsEnabled: true,
  governmentDeclaredMonthlySalary: true,
  governmentDeductionFrequency: true,
  governmentDeductionSplits: true,
  governmentDeductionSplitMode: true,
  governmentDeductionSplitValues: true,
  governmentDeductionPlan: true,
  customDeductionsEnabled: true,
  workdaysBefore: true,
  clocksSince: true,
  withoutHours: true,
  withoutShift: true,
  address: true,
  birthday: true,
  emergencyContactName: true,
  emergencyContactPhone: true,
  notes: true,
  lifecycleStage: true,
  startDate: true,
  probationEndsAt: true,
  regularizedAt: true,
  contractEndsAt: true,
  separationDate: true,
  timesAway: true,
  separationReason: true,
  clearanceStatus: true,
  finalPayStatus: true,
  coeStatus: true,
};

const pick = ({ paidLeaveBalance: _, ...employee }: Employee, ofFile: boolean) =>
  Object.fromEntries(Object.entries(employee).filter(([field]) => field in OF_FILE === ofFile));

/** Whether their pay, their leave or their papers differ. */
export const hasOtherFile = (before: Employee, after: Employee): boolean =>
  before.paidLeaveBalance !== after.paidLeaveBalance || !sameRecord(pick(before, true), pick(after, true));

/**
 * Notes how many days of paid leave are left, and as of when: just after the last word on leave that this
 * device has heard, so that a day which another one has marked meanwhile is still taken off.
 */
async function withLeaveGranted(
  before: Employee | undefined,
  after: Employee,
  together: Together,
): Promise<Employee> {
  const { paidLeaveBalance: days } = after;
  if (days === undefined)
    return before?.paidLeaveBalance === undefined ? after : { ...after, paidLeave: undefined };
  // The balance of an earlier version lies in the file, and stays there until this is written anew.
  const isKept = before?.paidLeave || !before || sameRecord(pick(before, true), pick(after, true));
  if (days === before?.paidLeaveBalance && isKept) return after;
  const last = before && (await lastWordOnLeave(after, together));
  const at = last ? new Date(last + 1).toISOString() : (before?.paidLeave?.at ?? after.updatedAt);
  return { ...after, paidLeave: { days, at } };
}

/** Writes what has changed of an employee, each part where its readers find it. */
export async function storeEmployee(
  before: Employee | undefined,
  given: Employee,
  together: Together,
): Promise<void> {
  const after = await withLeaveGranted(before, given, together);
  const { id, businessId, branchId, updatedAt } = after;
  const isNew = (ofFile: boolean) => !before || !sameRecord(pick(before, ofFile), pick(after, ofFile));
  if (isNew(false)) await staffRecords.save([pick(after, false) as unknown as Employee], together);
  if (isNew(true)) {
    await personnelFiles.save([{ ...pick(after, true), id, businessId, branchId, updatedAt }], together);
  }
}

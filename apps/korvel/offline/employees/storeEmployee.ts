import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import type { Employee, PersonnelFile } from './records';
import { personnelFiles, staffRecords } from './staffRecords';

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
  payrollVisible: true,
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
  paidLeaveBalance: true,
  paidLeaveTaken: true,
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
  separationReason: true,
  clearanceStatus: true,
  finalPayStatus: true,
  coeStatus: true,
};

const pick = (employee: object, ofFile: boolean) =>
  Object.fromEntries(Object.entries(employee).filter(([field]) => field in OF_FILE === ofFile));

type PaidLeave = Pick<PersonnelFile, 'paidLeaveBalance' | 'paidLeaveTaken'>;

const withLeave = <F extends PaidLeave>(file: F, sign: 1 | -1): F => {
  const { paidLeaveBalance, paidLeaveTaken = {} } = file;
  if (paidLeaveBalance === undefined) return file;
  return { ...file, paidLeaveBalance: paidLeaveBalance + sign * Object.keys(paidLeaveTaken).length };
};

/** A file keeps the credit as it was granted, beside the days that were taken: a balance alone can't be told from two devices' copies. */
export const withLeaveLeft = <F extends PaidLeave>(file: F): F => withLeave(file, -1);

/** Whether their pay or their papers differ. */
export const hasOtherFile = (before: Employee, after: Employee): boolean =>
  !sameRecord(pick(before, true), pick(after, true));

/** Writes what has changed of an employee, each part where its readers find it. */
export async function storeEmployee(
  before: Employee | undefined,
  after: Employee,
  together: Together,
): Promise<void> {
  const { id, businessId, branchId, updatedAt } = after;
  const isNew = (ofFile: boolean) => !before || !sameRecord(pick(before, ofFile), pick(after, ofFile));
  if (isNew(false)) await staffRecords.save([pick(after, false) as unknown as Employee], together);
  if (isNew(true)) {
    const file = withLeave(pick(after, true), 1);
    await personnelFiles.save([{ ...file, id, businessId, branchId, updatedAt }], together);
  }
}

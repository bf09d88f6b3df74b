import type { DraftPayment } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { requireMealConsent } from '@/apps/korvel/services/settings/mealConsent';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { namedUuid } from '@/platform/values/namedUuid';

/** Somebody of the staff who takes a meal on their next wage. */
export interface StaffPayrollSelection {
  employeeId: string;
  employeeName: string;
}

const PREFIX = 'STAFF-PAYROLL:';

export const staffPaymentOf = ({ employeeId }: StaffPayrollSelection, amount: number): DraftPayment => ({
  method: 'others',
  amount,
  referenceNumber: `${PREFIX}${employeeId}`,
});

/** Answers what the sale says of the employee whose wage pays for it. */
export async function staffOfSale(
  payments: readonly DraftPayment[],
  branch: Pick<BranchScope, 'branchId'>,
  settlementKey: string,
): Promise<Partial<SaleTransaction>> {
  const paid = payments.find(({ referenceNumber }) => referenceNumber?.startsWith(PREFIX));
  if (!paid) return {};
  const employee = await employeeService.getEmployee(paid.referenceNumber?.slice(PREFIX.length) ?? '');
  if (!employee) throw new UserActionError('This meal cannot be taken off a wage.');
  await requireMealConsent(branch, employee, settlementKey);
  return {
    staffVoucherKind: 'staff_charge',
    staffEmployeeId: employee.id,
    staffEmployeeName: employee.fullName,
    payrollDeductionScheduleId: namedUuid('staff meal', settlementKey),
  };
}

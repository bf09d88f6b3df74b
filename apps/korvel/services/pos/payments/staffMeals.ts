import type { DraftPayment } from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { namedUuid } from '@/platform/values/namedUuid';

/** Somebody of the staff who takes a meal on their next wage. */
export interface StaffPayrollSelection {
  employeeId: string;
  employeeName: string;
}

/** Where a meal is taken off a wage. */
export interface StaffMealLedger {
  /**
   * Deducts the sale's total once from the next pay of its `staffEmployeeId`, under its `payrollDeductionScheduleId`. A
   * meal whose sale was voided by then costs nothing.
   */
  charge(sale: SaleTransaction, together: Together): Promise<void>;
}

// Stand-in: payroll puts itself here when it is built. Until then no wage can pay for a meal, and no till offers it.
let ledger: StaffMealLedger | undefined;

export function registerStaffMealLedger(next: StaffMealLedger | undefined): void {
  ledger = next;
}

export const takesStaffMeals = (): boolean => ledger !== undefined;

const PREFIX = 'STAFF-PAYROLL:';

export const staffPaymentOf = ({ employeeId }: StaffPayrollSelection, amount: number): DraftPayment => ({
  method: 'others',
  amount,
  referenceNumber: `${PREFIX}${employeeId}`,
});

/** What the sale says of the one whose wage pays for it. */
export async function staffOfSale(
  payments: readonly DraftPayment[],
  settlementKey: string,
): Promise<Partial<SaleTransaction>> {
  const paid = payments.find(({ referenceNumber }) => referenceNumber?.startsWith(PREFIX));
  if (!paid) return {};
  const employee = await employeeService.getEmployee(paid.referenceNumber?.slice(PREFIX.length) ?? '');
  if (!employee || !ledger) throw new UserActionError('This meal cannot be taken off a wage.');
  return {
    staffVoucherKind: 'staff_charge',
    staffEmployeeId: employee.id,
    staffEmployeeName: employee.fullName,
    payrollDeductionScheduleId: namedUuid('staff meal', settlementKey),
  };
}

export async function chargeStaffMeal(sale: SaleTransaction, together: Together): Promise<void> {
  if (sale.payrollDeductionScheduleId) await ledger?.charge(sale, together);
}

import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { payCharges } from '@/apps/korvel/offline/payroll/payRecords';
import type { PayCharge } from '@/apps/korvel/offline/payroll/types';
import { countAlike } from '@/apps/korvel/offline/pos/alikeGoods';
import { normalizeReference, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { requirePayRight } from './payActor';
import { isStaffMeal } from './payLineText';

export interface ChargeOrigin {
  /** Absent: somebody who is on no file, such as the owner. */
  name?: string;
  date: string;
  /** For a meal: the receipt of its sale. */
  receipt?: string;
  items: ReadonlyArray<{ id: string; text: string; amount: number }>;
  /** A till has sent the debt, and not yet what it was for. */
  isSaleComing: boolean;
  charge: PayCharge;
}

/** Finds where a debt on somebody's pay comes from. */
export async function chargeOrigin(chargeId: string): Promise<ChargeOrigin | undefined> {
  const refusal = 'Your role can view payroll only when payroll permission is enabled.';
  const { businessId, role, branchId: here } = await requirePayRight(refusal, 'payroll.view');
  const charge = await payCharges.get({ businessId }, chargeId);
  if (!charge) return undefined;
  const { createdBy, createdAt, branchId, notes } = charge;
  const { employees } = await loadEmployeeCache();
  const person = employees.find(({ id, userAccountId }) => id === createdBy || userAccountId === createdBy);
  const sales = notes
    ? await salesLedger.find(
        { businessId, branchId },
        { where: 'receipt = ?', params: [normalizeReference(notes)], limit: 5 },
      )
    : [];
  // A phone that watches keeps no sales, and a till only those of its branch.
  const keepsSales = role !== 'owner_monitor' && branchId === here;
  const sale = sales.find(({ payrollDeductionScheduleId }) => payrollDeductionScheduleId === chargeId);
  return {
    name: person?.fullName,
    date: philippineBusinessDate(createdAt),
    receipt: sale?.receiptNumber,
    isSaleComing: !sale && keepsSales && isStaffMeal(charge),
    charge,
    items: countAlike(sale?.items ?? []).map(({ id, qty, name, lineTotal }) => ({
      id,
      text: `${qty}× ${name}`,
      amount: lineTotal,
    })),
  };
}

import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import { payCharges } from '@/apps/korvel/offline/payroll/payRecords';
import type { PayCharge } from '@/apps/korvel/offline/payroll/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isPulledWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { roundMoney } from '@/platform/values/money';
import { namedUuid } from '@/platform/values/namedUuid';

// What the till and the hand-over leave somebody owing. Tills write no wages: where there is a cloud, it makes the debt of the sale
// or the hand-over that names its id (korvel.owe). A shop that has only this device keeps it here.

export type PayDebt = BranchScope &
  Pick<PayCharge, 'id' | 'employeeId' | 'label' | 'createdAt' | 'notes' | 'remittanceId'> & {
    amount: number;
    createdBy?: string;
  };

/** Answers the id of the debt. */
export async function oweByPay(debt: PayDebt, together: Together): Promise<string> {
  const { id, businessId, branchId, employeeId, createdAt, createdBy = employeeId } = debt;
  if (isSupabaseConfigured && isPulledWorkspaceScope(businessId, branchId)) return id;
  const known = await payCharges.get({ businessId }, id, together);
  const total = roundMoney(debt.amount);
  const employee = await employeeById(employeeId, together);
  const fresh: PayCharge = {
    ...debt,
    employeeName: employee?.fullName ?? '',
    category: 'scheduled',
    amount: total,
    from: philippineBusinessDate(createdAt),
    createdBy,
    updatedAt: '',
  };
  // Somebody who does payroll may have changed meanwhile how it is paid off.
  if (known?.total !== total) await payCharges.save([{ ...(known ?? fresh), total }], together);
  return id;
}

export interface Shortage {
  remittance: Remittance;
  employeeId: string;
  /** Pesos, without what is charged elsewhere. */
  amount: number;
  ownerId: string;
}

/** Missing cash that the owner has deducted from somebody's pay. Answers the id of the debt. */
export const oweShortage = (
  { remittance, employeeId, amount, ownerId }: Shortage,
  together: Together,
): Promise<string> => {
  const { id: remittanceId, businessId, branchId } = remittance;
  const createdAt = remittance.approvedAt ?? new Date().toISOString();
  const label = `Remittance shortage · ${philippineBusinessDate(remittance.createdAt)}`;
  const id = namedUuid('remittance shortage', remittanceId);
  const debt = { id, businessId, branchId, employeeId, amount, label, createdAt, remittanceId };
  return oweByPay({ ...debt, createdBy: ownerId }, together);
};

/** A meal that staff take on their next pay: owed as long as its sale stands. */
export async function oweMeal(sale: SaleTransaction, together: Together): Promise<void> {
  const { payrollDeductionScheduleId: id, staffEmployeeId: employeeId, createdAt } = sale;
  if (!id || !employeeId || sale.staffVoucherKind !== 'staff_charge') return;
  const { businessId, branchId, userId: createdBy, receiptNumber: notes } = sale;
  const isUndone = sale.status === 'voided' || sale.status === 'refunded';
  const amount = isUndone ? 0 : sale.total - (sale.refundedTotal ?? 0);
  const label = `Staff meal · ${philippineBusinessDate(createdAt)}`;
  await oweByPay(
    { id, businessId, branchId, employeeId, amount, label, createdAt, createdBy, notes },
    together,
  );
}

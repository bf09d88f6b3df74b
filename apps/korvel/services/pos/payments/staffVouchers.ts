import type { Employee } from '@/apps/korvel/offline/employees/types';
import { countNames } from '@/apps/korvel/offline/pos/alikeGoods';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { IS_STAFF_MEAL } from '@/apps/korvel/offline/sales/staffMealSales';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { placeKey, waitingStates } from '@/apps/korvel/offline/store/waitingRows';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { requireMealConsent } from '@/apps/korvel/services/settings/mealConsent';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { roundMoney } from '@/platform/values/money';
import { namedUuid } from '@/platform/values/namedUuid';

/** A meal that somebody of the staff had. It is a sale, so that it is undone with it. */
export interface StaffFoodVoucher {
  id: string;
  employeeName: string;
  accountingKind: NonNullable<SaleTransaction['staffVoucherKind']>;
  amount: number;
  isOnPay: boolean;
  isVoided: boolean;
  /** The food that was eaten, or the note. */
  details: string;
  receiptNumber: string;
  createdAt: string;
  syncStatus: 'pending' | 'synced' | 'failed';
}

const voucherOf = (sale: SaleTransaction, state: string | undefined): StaffFoodVoucher => ({
  id: sale.id,
  employeeName: sale.staffEmployeeName ?? sale.customerName ?? '',
  accountingKind: sale.staffVoucherKind ?? 'employer_allowance',
  amount: roundMoney(sale.total - (sale.refundedTotal ?? 0)),
  isOnPay: sale.payrollDeductionScheduleId !== undefined,
  isVoided: sale.status === 'voided',
  details:
    sale.transactionKind === 'staff_voucher'
      ? (sale.note ?? '')
      : countNames(sale.items)
          .map(({ quantity, name }) => `${quantity}× ${name}`)
          .join(', '),
  receiptNumber: sale.receiptNumber,
  createdAt: sale.createdAt,
  syncStatus: state === undefined ? 'synced' : state === 'pending' ? 'pending' : 'failed',
});

/** The newest first; also what was eaten at the till. */
export async function pageStaffVouchers(
  { businessId, branchId }: BranchScope,
  { after, limit = 50 }: { after?: string | null; limit?: number } = {},
): Promise<RecordPage<StaffFoodVoucher>> {
  const { records, next } = await salesLedger.page(
    { businessId, branchId },
    { by: 'created_at', descending: true, where: IS_STAFF_MEAL, after, limit },
  );
  const states = await waitingStates(salesLedger.name, records);
  return { next, records: records.map((sale) => voucherOf(sale, states.get(placeKey(sale)))) };
}

export interface NewStaffVoucher extends BranchScope {
  /** The key of the form: pressed twice, or again after a failure, it is one meal. */
  key: string;
  businessVertical: BusinessVerticalId;
  employee: Pick<Employee, 'id' | 'fullName'>;
  amount: number;
  accountingKind: StaffFoodVoucher['accountingKind'];
  /** Whether the meal is deducted from the employee's pay. */
  deductsOnPayroll: boolean;
  notes?: string;
}

/** Records a meal by its worth: nobody says what was on the plate, so no stock moves. */
export async function recordStaffVoucher(voucher: NewStaffVoucher): Promise<SaleTransaction> {
  const { businessId, branchId, businessVertical, employee, accountingKind, key, notes } = voucher;
  const amount = roundMoney(voucher.amount);
  if (!(amount > 0 && amount < Infinity)) {
    throw new UserActionError('Choose a staff member and enter the meal amount.');
  }
  const session = await requireRight('pos.use');
  const isCharge = accountingKind === 'staff_charge';
  const settlementKey = `staff-meal:${key}`;
  if (isCharge) await requireMealConsent({ branchId }, employee, settlementKey);
  const { transaction } = await settleLocal({
    businessId,
    branchId,
    businessVertical,
    sessionContext: session,
    userId: session.userId,
    items: [
      {
        catalogItemId: settlementKey,
        productId: settlementKey,
        name: `Staff Meal · ${employee.fullName}`,
        price: amount,
        qty: 1,
        itemKind: 'service',
        inventoryPolicy: 'none',
      },
    ],
    payments: [{ method: 'others', amount, referenceNumber: isCharge ? 'STAFF-CHARGE' : 'STAFF-ALLOWANCE' }],
    subtotal: amount,
    discountTotal: 0,
    taxTotal: 0,
    total: amount,
    customerName: employee.fullName,
    note: notes,
    transactionKind: 'staff_voucher',
    staffVoucherKind: accountingKind,
    staffEmployeeId: employee.id,
    staffEmployeeName: employee.fullName,
    ...(isCharge &&
      voucher.deductsOnPayroll && { payrollDeductionScheduleId: namedUuid('staff meal', settlementKey) }),
    idempotencyKey: settlementKey,
    tenderContext: { settlementKey, online: peekDeviceOnline() ?? true, receiptPrefix: 'SFV' },
  });
  return transaction;
}

import { cashShifts } from '@/apps/korvel/offline/cash/cashLedger';
import { isSelf } from '@/apps/korvel/offline/employees/employeeRules';
import { staffRecords } from '@/apps/korvel/offline/employees/staffRecords';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';

type Sold = Pick<SaleTransaction, 'businessId' | 'shiftId' | 'userId' | 'cashierName'>;

/** The name of whoever sold it. An owner is no employee, and known by the drawer that they opened. */
export async function cashierOfSale({
  businessId,
  shiftId,
  userId,
  cashierName,
}: Sold): Promise<string | undefined> {
  if (cashierName || !userId) return cashierName;
  const staff = await staffRecords.find({ businessId });
  const seller = staff.find((member) => isSelf({ userId }, member));
  if (seller) return seller.fullName;
  const shift = shiftId ? await cashShifts.get({ businessId }, shiftId) : undefined;
  return shift?.userId === userId ? shift.cashierName : undefined;
}

import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import type { SalonCommissionRelease } from '@/apps/korvel/offline/salon/commissionRecords';
import type { Say } from '@/apps/korvel/services/payroll/payLineText';
import {
  hasBluetoothPrinting,
  printBluetoothText,
} from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import { getBusinessProfile, nameOfShop } from '@/apps/korvel/services/workspace/businessProfile';
import { payslipData } from './commissionPayslip';
import { salonService } from './salonService';

/** The payslip of a release, also years later. */
export async function commissionSlip(release: SalonCommissionRelease, say: Say) {
  const [entries, employee, profile] = await Promise.all([
    salonService.commissionsOf(release),
    employeeById(release.employeeId),
    getBusinessProfile(release.businessId),
  ]);
  const businessName = nameOfShop(profile, release.branchId);
  const { ownerDisplayName, ownerFirstName, ownerLastName } = profile;
  const ownerName = ownerDisplayName?.trim() || [ownerFirstName, ownerLastName].filter(Boolean).join(' ');
  entries.sort((a, b) => b.earnedAt.localeCompare(a.earnedAt));
  return payslipData({ release, entries, employee, businessName, ownerName }, say);
}

/** Comes out with the money where a receipt printer is at hand; elsewhere its preview prints and sends it. */
export async function printAtRelease(release: SalonCommissionRelease, say: Say): Promise<void> {
  if (hasBluetoothPrinting()) await printBluetoothText((await commissionSlip(release, say)).text);
}

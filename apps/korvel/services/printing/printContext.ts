import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { cashierOnReceipts } from '@/apps/korvel/services/session/cashierOnReceipts';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import {
  getBranchReceiptProfile,
  getBusinessProfile,
} from '@/apps/korvel/services/workspace/businessProfile';
import { getSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { getPrinterSettings, type PrintScope } from './printerSettings';
import type { PrinterSettings } from './printingStores';
import type { ReceiptPrintProfile } from './receiptText';

export interface CheckoutPrintContext {
  settings: PrinterSettings;
  profile: ReceiptPrintProfile;
}

const none = () => null;

/** Whose names and texts a receipt bears. */
export async function loadProfile(scope: PrintScope = {}): Promise<ReceiptPrintProfile> {
  const [session, selected, cashierName] = await Promise.all([
    getKorvelSession().catch(none),
    getSelectedBusinessBranch().catch(none),
    cashierOnReceipts(),
  ]);
  const businessId = scope.businessId || selected?.businessId || session?.businessId;
  const branchId = scope.branchId || selected?.branchId || session?.branchId;
  const isBranch = businessId && branchId;
  const [profile, branches] = await Promise.all([
    isBranch ? getBranchReceiptProfile(businessId, branchId) : getBusinessProfile(businessId),
    isBranch ? branchService.getCachedBranches(businessId).catch(() => []) : [],
  ]);
  const vertical =
    scope.businessVertical ||
    selected?.businessVertical ||
    session?.businessVertical ||
    profile.businessType ||
    'retail';
  const own = profile.businessName?.trim();
  const { signsPapers, name } = getBusinessVertical(vertical);
  const known = signsPapers && own === 'Korvel' ? '' : own;
  return {
    ...profile,
    businessName: known || session?.businessName?.trim() || (signsPapers ? name : 'Korvel'),
    businessType: vertical,
    branchName: branches.find(({ id }) => id === branchId)?.branchName || profile.branchName,
    cashierName: cashierName || profile.cashierName,
  };
}

/**
 * All that a sale's receipt needs. Each part comes from memory once it was read, so that a cashier who has just taken
 * over stands on the next receipt.
 */
export async function getPrintContext(scope: PrintScope = {}): Promise<CheckoutPrintContext> {
  const selected = await getSelectedBusinessBranch().catch(none);
  const place = {
    businessId: scope.businessId || selected?.businessId,
    branchId: scope.branchId || selected?.branchId,
    businessVertical: scope.businessVertical || selected?.businessVertical,
  };
  const [settings, profile] = await Promise.all([getPrinterSettings(place), loadProfile(place)]);
  return { settings, profile };
}

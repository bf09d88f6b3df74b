import { sumsOf } from '@/apps/korvel/offline/figures/figures';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { areSalesComing } from '@/apps/korvel/offline/sync/syncCursors';
import { countsBlind } from '@/apps/korvel/services/cash/countsBlind';
import { getOpenPasswordlessWorkspace } from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { loadPendingLocalAccount } from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { dayAfter, philippineBusinessDate } from '@/platform/values/businessDate';
import { type HomeFigures, maySee } from './homeFigures';

/** Undefined on a new device, until it has heard of the sales of the others. */
async function hasSold(branch: BranchScope): Promise<boolean | undefined> {
  if ((await sumsOf(branch, {}, ['sales', 'voids'])).size > 0) return true;
  return (await areSalesComing(branch)) ? undefined : false;
}

/** Whoever counts a drawer blind doesn't learn what was paid in cash, either. */
export const isBlind = ({ businessId }: BranchScope, rights: readonly string[]): Promise<boolean> =>
  countsBlind(businessId, rights.includes('remittance.approve'));

async function waysPaid(
  branch: BranchScope,
  day: string,
  rights: readonly string[],
): Promise<PaymentMethodKey[]> {
  if (await isBlind(branch, rights)) return [];
  const sums = await sumsOf(branch, { from: dayAfter(day, -6), until: day }, ['paid:']);
  return [...sums.keys()].map((part) => part.slice('paid:'.length) as PaymentMethodKey);
}

/** A shop that began without an account is gone with its device. Its owner hears of it once there is something to lose. */
const hasSalesWithoutAccount = async (businessId: string): Promise<boolean> =>
  (await getOpenPasswordlessWorkspace()) !== null && (await salesLedger.count({ businessId })) > 0;

/**
 * What decides how much room Home's cards take. It is there long before their figures on a slow phone, so that nothing below them
 * moves when those arrive.
 */
export async function readHomeFrame(branch: BranchScope, rights: readonly string[]): Promise<HomeFigures> {
  const day = philippineBusinessDate();
  const seesSales = maySee('sales', rights);
  const [sold, ways, isOnlyHere, pending] = await Promise.all([
    seesSales ? hasSold(branch).catch(() => undefined) : undefined,
    seesSales ? waysPaid(branch, day, rights).catch(() => undefined) : undefined,
    isSupabaseConfigured && rights.includes('settings.manage')
      ? hasSalesWithoutAccount(branch.businessId).catch(() => undefined)
      : undefined,
    loadPendingLocalAccount().catch(() => null),
  ]);
  return { day, hasSold: sold, waysPaid: ways, isOnlyHere, setupEmail: pending?.email };
}

import { SAID_SINCE } from '@/apps/korvel/offline/fitness/entitlementRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { startOfBusinessDay } from '@/platform/values/businessDate';

/** A till sells meanwhile. */
const SALES_AT_ONCE = 100;

/**
 * Reads the sales once that a device had pulled before its own update: what a till that isn't updated leaves out is written down when its
 * sale comes, and earlier versions didn't.
 */
export async function keepEarlierPlans({ businessId, branchId }: BranchScope): Promise<void> {
  // Among the notes of the device's file: a restored backup has its own.
  const note = `earlier plans ${branchId}`;
  const done = await readRows('SELECT name FROM layouts WHERE name = ?', [note]);
  if (done.length > 0) return;
  const since = { where: 'created_at >= ?', params: [startOfBusinessDay(SAID_SINCE)] };
  let after: string | null = null;
  do {
    after = await writeTogether(async (together) => {
      const query = { ...since, by: 'created_at', limit: SALES_AT_ONCE, after };
      const { records, next } = await salesLedger.page({ businessId, branchId }, query, together);
      await salesLedger.options.afterJoin?.(records, together);
      if (!next) await together.sql.run('INSERT OR REPLACE INTO layouts VALUES (?, ?)', [note, 'kept']);
      return next;
    });
  } while (after);
}

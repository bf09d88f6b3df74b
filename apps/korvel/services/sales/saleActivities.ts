import { findSaleEntries } from '@/apps/korvel/offline/sales/saleEntryRecords';
import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import {
  type ActivityPage,
  type ActivitySource,
  isCalledSo,
  newestOf,
} from '@/apps/korvel/services/activity/activitySource';
import { newestFromAfar, onlyWatches } from '@/apps/korvel/services/activity/recordsFromAfar';
import { activityOfRefund, activityOfSale } from './saleEvents';

/** Sales and refunds have words that they are found by. */
const newestFound = (page: ActivityPage, title: string) =>
  page.search && !isCalledSo(title, page)
    ? newestOf(page, 'instr(search, ?) > 0', [page.search])
    : newestOf(page);

/** Reads sales for a phone that only watches. Its trail tells of refunds. */
async function salesFromAfar(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> {
  const naming = isCalledSo('sale', page) ? undefined : (['receipt_number', page.search] as const);
  return (await newestFromAfar(salesLedger, branch, { ...page, at: 'sold_at', naming })).map(activityOfSale);
}

/** Sales and refunds of the same moment stand behind each other in their history. */
const OF_A_MOMENT = 20;

async function readSales(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> {
  if (await onlyWatches()) return salesFromAfar(branch, page);
  const { search, from, until, limit } = page;
  // Shorter texts are in no index, and stand in most of them.
  if ([...search].length < 3 || isCalledSo('sale', page) || isCalledSo('refund', page)) {
    const [sales, refunds] = await Promise.all([
      salesLedger.find(branch, newestFound(page, 'sale')),
      refundsLedger.find(branch, newestFound(page, 'refund')),
    ]);
    return [...sales.map(activityOfSale), ...refunds.map(activityOfRefund)];
  }
  const entries = await findSaleEntries(branch, {
    words: [search],
    from: from ? Date.parse(from) : undefined,
    until: Date.parse(until) + OF_A_MOMENT,
    limit: limit + OF_A_MOMENT,
  });
  return entries
    .map(({ sale, refund }) => (refund ? activityOfRefund(refund) : activityOfSale(sale)))
    .filter(({ createdAt }) => createdAt <= until);
}

export const saleActivities: ActivitySource = {
  tells: 'sales',
  titles: ['Sale', 'Refund'],
  sums: { sales: ['sales', 'refunds'] },
  read: readSales,
};

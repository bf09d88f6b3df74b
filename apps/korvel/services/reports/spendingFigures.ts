import { type Period, sumsOf } from '@/apps/korvel/offline/figures/figures';
import { expenses } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { Expense } from '@/apps/korvel/offline/purchasing/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';

export interface SpendingFigures {
  total: number;
  categories: Array<{ id: string; name: string; color: string; total: number }>;
  today: number;
  week: number;
  month: number;
  /** Paid in the period. They are no expenses. */
  bills: number;
  /** The largest expense of the period. */
  largest?: Expense;
  recent: Expense[];
}

const FEW = 6;

/** Answers where the money of some days went, and what was spent lately, whatever days those are. */
export async function readSpending(branch: BranchScope, period: Period): Promise<SpendingFigures> {
  const until = philippineBusinessDate();
  const since = async (from: string) =>
    (await sumsOf(branch, { from, until }, ['expenses'])).get('expenses')?.amount ?? 0;
  const [summary, today, week, month, paid, [largest], { records: recent }] = await Promise.all([
    expenseService.getSummary(branch, period.from, period.until),
    since(until),
    since(businessDateIn(-6)),
    since(`${until.slice(0, 7)}-01`),
    sumsOf(branch, period, ['bills']),
    expenses.find(branch, {
      where: 'place >= ? AND place < ?',
      params: [period.from, `${period.until}~`],
      order: 'amount DESC, place DESC',
      limit: 1,
    }),
    expenseService.page(branch, { from: period.from, to: period.until }, { limit: FEW }),
  ]);
  const categories = Object.entries(summary.byCategory)
    .map(([id, category]) => ({ id, ...category }))
    .filter(({ total }) => total > 0)
    .sort((a, b) => b.total - a.total);
  return {
    total: summary.total,
    categories,
    today,
    week,
    month,
    bills: paid.get('bills')?.amount ?? 0,
    largest,
    recent,
  };
}

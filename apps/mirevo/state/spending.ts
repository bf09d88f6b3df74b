/*
 * Adds what was spent in a category since the start to the sum it already carries; incomes are
 * left out, and so are the examples, known by their ids.
 */
import { roundMoney } from '@/platform/values/money';
import { mockTransactions } from './demoData';
import type { PlannerCategory, PlannerTransaction } from './plannerRecords';

/** What the examples have spent is in their categories already. */
const counted = new Set(mockTransactions.map(({ id }) => id));

export function spentIn(
  { id, spent = 0 }: PlannerCategory,
  transactions: readonly PlannerTransaction[],
): number {
  const added = transactions.filter(
    (one) => one.categoryId === id && one.type !== 'income' && !counted.has(one.id),
  );
  // Rounding after each addition keeps tiny float errors from piling up.
  return added.reduce((total, { amount }) => roundMoney(total + amount), spent);
}

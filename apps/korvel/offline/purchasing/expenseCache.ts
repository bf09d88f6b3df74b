import { notOfBranch } from '@/apps/korvel/offline/store/branchOwned';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import type { Expense, ExpenseCategory } from './records';

export interface ExpenseCache {
  categories: ExpenseCategory[];
  expenses: Expense[];
  version: number;
}

const defaults = (): ExpenseCache => ({ categories: [], expenses: [], version: 1 });

const store = createJsonStore<ExpenseCache>({
  key: 'korvel.expenses.v1',
  defaults,
  normalize: (stored) => overDefaults(defaults(), stored),
  withoutBranch: (cache, branch) => ({
    ...cache,
    categories: cache.categories.filter(notOfBranch(branch)),
    expenses: cache.expenses.filter(notOfBranch(branch)),
  }),
});

/** Answers the defaults when the device cannot read; an update then fails instead of building on them. */
export const loadExpenseCache = (): Promise<ExpenseCache> => store.load().catch(defaults);

export async function updateExpenseCache(updater: (current: ExpenseCache) => ExpenseCache): Promise<void> {
  await store.update(updater);
}

export const resetExpenseCacheAfterDataReset = (): void => store.forget();

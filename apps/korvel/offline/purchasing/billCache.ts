import { notOfBranch } from '@/apps/korvel/offline/store/branchOwned';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import type { Bill, BillAuditRecord } from './records';

export interface BillCache {
  bills: Bill[];
  auditRecords: BillAuditRecord[];
  version: number;
}

const defaults = (): BillCache => ({ bills: [], auditRecords: [], version: 1 });

const store = createJsonStore<BillCache>({
  key: 'korvel.bills.v1',
  defaults,
  normalize: (stored) => overDefaults(defaults(), stored),
  withoutBranch: (cache, branch) => ({
    ...cache,
    bills: cache.bills.filter(notOfBranch(branch)),
    auditRecords: cache.auditRecords.filter(notOfBranch(branch)),
  }),
});

/** Answers the defaults when the device cannot read; an update then fails instead of building on them. */
export const loadBillCache = (): Promise<BillCache> => store.load().catch(defaults);

export const updateBillCache = (updater: (current: BillCache) => BillCache): Promise<BillCache> =>
  store.update(updater);

export const resetBillCacheAfterRestore = (): void => store.forget();

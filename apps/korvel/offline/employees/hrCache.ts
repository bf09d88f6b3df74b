import { notOfBranch } from '@/apps/korvel/offline/store/branchOwned';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import type { HrRecord } from './records';

const LISTS = [
  'leaveTypes',
  'leaveBalances',
  'leaveRequests',
  'shifts',
  'assets',
  'training',
  'incidents',
  'documents',
  'payChanges',
] as const;

type HrLists = Record<(typeof LISTS)[number], HrRecord[]>;

export interface HrCache extends HrLists {
  updatedAt: string;
  /** One more with every update. */
  version: number;
}

const everyList = (records: (list: (typeof LISTS)[number]) => HrRecord[]) =>
  Object.fromEntries(LISTS.map((list) => [list, records(list)])) as HrLists;

const defaults = (): HrCache => ({ ...everyList(() => []), updatedAt: new Date().toISOString(), version: 1 });

const store = createJsonStore<HrCache>({
  key: 'korvel.hr.cache.v1',
  defaults,
  normalize: (stored) => overDefaults(defaults(), stored),
  withoutBranch: (cache, branch) => ({
    ...cache,
    ...everyList((list) => cache[list].filter(notOfBranch(branch))),
  }),
});

export const loadHrCache = (): Promise<HrCache> => store.load();

export const updateHrCache = (updater: (current: HrCache) => HrCache | Promise<HrCache>): Promise<HrCache> =>
  store.update(async (current) => ({
    ...(await updater(current)),
    version: current.version + 1,
    updatedAt: new Date().toISOString(),
  }));

export const clearHrMemoryCache = (): void => store.forget();

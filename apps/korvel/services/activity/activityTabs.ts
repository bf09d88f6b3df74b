import { ACTIVITY_CATEGORIES, type ActivityCategory } from '@/apps/korvel/offline/audit/activityCategory';
import { type Period, sumsOf } from '@/apps/korvel/offline/figures/figures';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { startOfBusinessDay } from '@/platform/values/businessDate';
import type { ActivityCounts } from './activitySource';
import { sourcesHere } from './activitySources';

export interface ActivityTab {
  key: string;
  label: string;
  /** Absent: everything. */
  categories?: readonly ActivityCategory[];
}

export const ACTIVITY_TABS: readonly ActivityTab[] = [
  { key: 'all', label: 'All Activities' },
  { key: 'sales', label: 'Transactions', categories: ['sales'] },
  { key: 'stock', label: 'Inventory Stock Changes & Movements', categories: ['inventory'] },
  { key: 'data', label: 'Data Changes', categories: ['inventory', 'product', 'purchase'] },
  { key: 'master', label: 'Master Data', categories: ['product', 'customer'] },
  { key: 'access', label: 'Settings & Access', categories: ['user'] },
  { key: 'security', label: 'Security', categories: ['approval'] },
];

/**
 * Counts all activities of the period, whatever of them the list has loaded by now. With `hasOthers`, also
 * what other devices have told the cloud.
 */
export async function countActivities(
  branch: BranchScope,
  period: Period,
  { hasOthers = false }: { hasOthers?: boolean } = {},
): Promise<Required<ActivityCounts>> {
  const sources = await sourcesHere();
  const parts = sources.flatMap(({ sums = {} }) => Object.values(sums).flat());
  // Whoever has registered online belongs to no branch, and is listed in all of them.
  const places = [branch, { businessId: branch.businessId, branchId: '' }];
  const known = await Promise.all(places.map((place) => sumsOf(place, period, parts)));
  const countOfPart = (part: string) =>
    known.reduce((count, sums) => count + (sums.get(part)?.count ?? 0), 0);
  const times = {
    from: startOfBusinessDay(period.from),
    until: new Date(Date.parse(startOfBusinessDay(period.until, 1)) - 1).toISOString(),
  };
  const counts = await Promise.all(
    sources.map(async ({ tells, sums = {}, count: countOwn, countAll }): Promise<ActivityCounts> => {
      if (tells && countOwn) return { [tells]: await countOwn(branch, times) };
      const all = hasOthers ? await countAll?.(branch, period).catch(() => undefined) : undefined;
      const countOf = (category: ActivityCategory) =>
        (sums[category] ?? []).reduce((count, part) => count + countOfPart(part), 0);
      return Object.fromEntries(
        // The cloud may have yet to hear of what was done here.
        ACTIVITY_CATEGORIES.map((category) => [category, Math.max(countOf(category), all?.[category] ?? 0)]),
      );
    }),
  );
  return Object.fromEntries(
    ACTIVITY_CATEGORIES.map((category) => [
      category,
      counts.reduce((sum, count) => sum + (count[category] ?? 0), 0),
    ]),
  ) as Required<ActivityCounts>;
}

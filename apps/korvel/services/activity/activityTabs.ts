import { type Period, sumsOf } from '@/apps/korvel/offline/figures/figures';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ActivityCategory } from './activityEvent';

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
  { key: 'data', label: 'Data Changes', categories: ['inventory', 'purchase'] },
  { key: 'master', label: 'Master Data', categories: ['customer'] },
  { key: 'access', label: 'Settings & Access', categories: ['user'] },
  { key: 'security', label: 'Security', categories: ['approval'] },
];

export interface ActivityCounts {
  sales: number;
  voids: number;
  refunds: number;
  stock: number;
}

/** Of all those days, whatever of them the list has loaded by now. */
export async function countActivities(branch: BranchScope, period: Period): Promise<ActivityCounts> {
  const sums = await sumsOf(branch, period, ['sales', 'voids', 'refunds', 'moved:']);
  const countOf = (part: string) => sums.get(part)?.count ?? 0;
  const moved = [...sums].flatMap(([part, { count }]) => (part.startsWith('moved:') ? count : []));
  return {
    sales: countOf('sales'),
    voids: countOf('voids'),
    refunds: countOf('refunds'),
    stock: moved.reduce((sum, count) => sum + count, 0),
  };
}

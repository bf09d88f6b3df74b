import { largestOf } from '@/apps/korvel/offline/figures/figures';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';

const PREFIX = 'korvel.pos.daily-ranking.v1';
const DAYS_LOOKED_AT = 30;
const MOST = 40;
/** Fewer are a first day: what is sold meanwhile joins them, behind those that have their place. */
const FEW = 12;

interface Ranking {
  day: string;
  /** Absent in what an earlier version has stored today. */
  ids?: readonly string[];
}

const stored = createJsonStoreFamily<Ranking | null>({
  prefix: `${PREFIX}:`,
  keyOf: (businessId, branchId) => `${PREFIX}:${businessId}:${branchId}`,
  defaults: () => null,
  rebuildable: true,
});

/** The products and variants that the branch sells most of. Once a day: no tile moves away from under a finger that knows its place. */
export async function bestSellersOf(scope: BranchScope): Promise<readonly string[]> {
  const store = stored.of(scope.businessId, scope.branchId);
  const day = philippineBusinessDate();
  const known = await store.load().catch(() => null);
  const placed = (known?.day === day && known.ids) || [];
  if (placed.length >= FEW) return placed;
  const period = { from: businessDateIn(-DAYS_LOOKED_AT), until: day };
  const sold = await largestOf(scope, period, 'item:', { by: 'quantity', limit: MOST });
  const ids = [...new Set([...placed, ...sold.map(({ part }) => part)])];
  if (ids.length > placed.length) await store.save({ day, ids }).catch(() => undefined);
  return ids;
}

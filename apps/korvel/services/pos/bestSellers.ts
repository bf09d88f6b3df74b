import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { philippineBusinessDate } from '@/platform/values/businessDate';

const PREFIX = 'korvel.pos.daily-ranking.v1';
/** Some weeks of a small shop, and enough of a large one. */
const SALES_LOOKED_AT = 500;
const MOST = 40;

/** A product or variant, and the product that it belongs to. */
interface BestSeller {
  catalogItemId: string;
  productId: string;
}

interface Ranking {
  day: string;
  items: readonly BestSeller[];
}

const stored = createJsonStoreFamily<Ranking | null>({
  prefix: `${PREFIX}:`,
  keyOf: (businessId, branchId) => `${PREFIX}:${businessId}:${branchId}`,
  defaults: () => null,
  rebuildable: true,
});

async function rank(scope: BranchScope): Promise<BestSeller[]> {
  const sales = await salesLedger.find(scope, {
    where: 'counts = 1',
    order: 'created_at DESC',
    limit: SALES_LOOKED_AT,
  });
  const sold = new Map<string, BestSeller & { qty: number }>();
  for (const { catalogItemId, productId, qty } of sales.flatMap(({ items }) => items)) {
    const before = sold.get(catalogItemId)?.qty ?? 0;
    sold.set(catalogItemId, { catalogItemId, productId, qty: before + qty });
  }
  return [...sold.values()]
    .sort((a, b) => b.qty - a.qty)
    .slice(0, MOST)
    .map(({ catalogItemId, productId }) => ({ catalogItemId, productId }));
}

/** What the branch sells most of. Once a day: no tile moves away from under a finger that knows its place. */
export async function bestSellersOf(scope: BranchScope): Promise<readonly BestSeller[]> {
  const store = stored.of(scope.businessId, scope.branchId);
  const day = philippineBusinessDate();
  const known = await store.load().catch(() => null);
  if (known?.day === day) return known.items;
  const items = await rank(scope);
  await store.save({ day, items }).catch(() => undefined);
  return items;
}

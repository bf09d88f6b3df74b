import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import type {
  CatalogItem,
  CatalogProduct,
  CatalogVariant,
  PricedGoods,
} from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { publishWorkspacePricingUpdate } from './workspacePricingUpdates';

const prices: ReadonlyArray<keyof PricedGoods> = [
  'sellingPrice',
  'wholesalePrice',
  'wholesaleTiers',
  'dealerPrice',
];

async function spreadPrices(scope: BranchScope, item?: CatalogItem): Promise<void> {
  // This file brings the cloud client along, which the till must not wait for when it opens.
  const { branchPricingPolicyService } = await import('./branchPricingPolicyService');
  const spread = await branchPricingPolicyService.propagateMainPrice(
    scope.businessId,
    item ?? { branchId: scope.branchId },
  );
  publishWorkspacePricingUpdate({ itemName: item?.name, ...spread });
}

async function spreadOne(changed: CatalogProduct | CatalogVariant): Promise<void> {
  const { businessId, branchId, id } = changed;
  const productId = 'productId' in changed ? changed.productId : id;
  const items = await searchLocalProducts({ businessId, branchId, productId });
  const item = items.find((candidate) => candidate.id === id);
  if (item) await spreadPrices(item, item);
}

const isPriced = (patch: Partial<PricedGoods>) => prices.some((field) => field in patch);

/**
 * Follows a price that somebody has changed: it reaches the branches that follow the main one, or is put back
 * where that one decides. Nobody waits for it, and without a network it is done with what the device has.
 */
export function followPriceChange(
  changed: CatalogProduct | CatalogVariant,
  patch: Partial<PricedGoods>,
): void {
  const followsCost = 'pricingMode' in changed && changed.pricingMode === 'cost_plus_markup';
  if (isPriced(patch) || (followsCost && 'costPrice' in patch)) spreadOne(changed).catch(() => undefined);
}

/**
 * The same after many were changed at once, by a file or by a form for all that was ticked. A cost may have
 * moved the prices that follow from it.
 */
export function followPriceChanges(
  { businessId, branchId }: BranchScope,
  patches: ReadonlyArray<Partial<PricedGoods>>,
): void {
  const mayMovePrices = patches.some((patch) => isPriced(patch) || 'costPrice' in patch);
  if (mayMovePrices) spreadPrices({ businessId, branchId }).catch(() => undefined);
}

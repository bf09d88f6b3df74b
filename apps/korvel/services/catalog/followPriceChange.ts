import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogProduct, CatalogVariant, PricedGoods } from '@/apps/korvel/offline/catalog/records';
import { publishWorkspacePricingUpdate } from './workspacePricingUpdates';

const prices: ReadonlyArray<keyof PricedGoods> = [
  'sellingPrice',
  'wholesalePrice',
  'wholesaleTiers',
  'dealerPrice',
];

async function spread(changed: CatalogProduct | CatalogVariant): Promise<void> {
  const { businessId, branchId, id } = changed;
  const productId = 'productId' in changed ? changed.productId : id;
  const items = await searchLocalProducts({ businessId, branchId, productId });
  const item = items.find((candidate) => candidate.id === id);
  if (!item) return;
  // It brings the cloud client along, which the till must not wait for when it opens.
  const { branchPricingPolicyService } = await import('./branchPricingPolicyService');
  const { branchNames, updatedItems, authoritative } = await branchPricingPolicyService.propagateMainPrice(
    businessId,
    item,
  );
  publishWorkspacePricingUpdate({ itemName: item.name, branchNames, updatedItems, authoritative });
}

/**
 * After somebody has changed a price: it reaches the branches that follow the main one, or is put back where that one
 * decides. Nobody waits for it, and without a network it is done with what the device has.
 */
export function followPriceChange(
  changed: CatalogProduct | CatalogVariant,
  patch: Partial<PricedGoods>,
): void {
  if (prices.some((field) => field in patch)) spread(changed).catch(() => undefined);
}

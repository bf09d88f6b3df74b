import type { CatalogItem, InventoryPolicy } from '@/apps/korvel/offline/catalog/types';

// Goods that lie on a shelf and are counted there, and what a salon or a clinic uses up.

export const IS_COUNTED = "item_kind <> 'service' AND inventory_policy IN ('direct', 'optional_consumables')";

export const isCounted = ({
  itemKind,
  inventoryPolicy,
}: Pick<CatalogItem, 'itemKind' | 'inventoryPolicy'>): boolean =>
  itemKind !== 'service' && (inventoryPolicy === 'direct' || inventoryPolicy === 'optional_consumables');

/** What a sale takes from the stock: the soap that a laundry also washes with leaves the shelf with the customer, like any goods. */
export const soldPolicyOf = ({
  itemKind,
  inventoryPolicy,
}: Pick<CatalogItem, 'itemKind' | 'inventoryPolicy'>): InventoryPolicy =>
  itemKind === 'stock_item' && inventoryPolicy === 'optional_consumables' ? 'direct' : inventoryPolicy;

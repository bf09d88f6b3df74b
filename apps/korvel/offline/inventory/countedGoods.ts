import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';

// Goods that lie on a shelf and are counted there, and what a salon or a clinic uses up.

export const IS_COUNTED = "item_kind <> 'service' AND inventory_policy IN ('direct', 'optional_consumables')";

export const isCounted = ({
  itemKind,
  inventoryPolicy,
}: Pick<CatalogItem, 'itemKind' | 'inventoryPolicy'>): boolean =>
  itemKind !== 'service' && (inventoryPolicy === 'direct' || inventoryPolicy === 'optional_consumables');

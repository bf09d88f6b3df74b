import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';

// What lies on a shelf and is counted there: goods, and what a salon or a clinic uses up.

export const IS_COUNTED = "item_kind <> 'service' AND inventory_policy IN ('direct', 'optional_consumables')";

export const isCounted = ({
  itemKind,
  inventoryPolicy,
}: Pick<CatalogItem, 'itemKind' | 'inventoryPolicy'>): boolean =>
  itemKind !== 'service' && (inventoryPolicy === 'direct' || inventoryPolicy === 'optional_consumables');

import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { createSnapshotStore } from '@/apps/korvel/offline/store/snapshotStore';
import { searchLocalProducts } from './catalogSearch';
import type { CatalogItem } from './records';

/** One tile of the sale screen. */
export interface PosCatalogItem
  extends Omit<CatalogItem, 'sellingPrice' | 'categoryName' | 'thumbnailUri' | 'imageUri' | 'status'> {
  price: number;
  retailPrice: number;
  category: string;
  sellByKg: boolean;
  availableStock: number;
  status: 'available' | 'out_of_stock';
}

export interface PosCatalogSnapshot {
  items: PosCatalogItem[];
  updatedAt: string;
}

const MAX_ITEMS = 80;
/** An item that is made to order is never out of stock. */
const UNTRACKED_STOCK = 999999;

const KG_CATEGORIES = ['kg product', 'kg products', 'weight product', 'weight products'];
const KG_UNITS = ['kg', 'kilogram', 'kilograms'];
const isOneOf = (names: readonly string[], text: string | undefined) =>
  names.includes((text ?? '').trim().toLowerCase());

const PREFIX = 'korvel.pos.catalog-snapshot.v1';

const snapshots = createSnapshotStore<PosCatalogSnapshot>({
  prefix: PREFIX,
  keyOf: (businessId, branchId) => `${PREFIX}.${businessId}.${branchId}`.replace(/[^A-Za-z0-9._-]/g, '_'),
  normalize(stored) {
    const { items, updatedAt } = stored as Partial<PosCatalogSnapshot>;
    return Array.isArray(items) && updatedAt ? { items: items.slice(0, MAX_ITEMS), updatedAt } : null;
  },
  rebuildable: true,
});

function toPosItem(item: CatalogItem, stock: number | undefined): PosCatalogItem {
  const { sellingPrice, categoryName, thumbnailUri, photoUri, imageUri, ...same } = item;
  const isTracked = item.inventoryPolicy === 'direct';
  const availableStock = isTracked ? (stock ?? 0) : UNTRACKED_STOCK;
  return {
    ...same,
    price: sellingPrice,
    retailPrice: sellingPrice,
    category: categoryName,
    sellByKg: isOneOf(KG_CATEGORIES, categoryName) || isOneOf(KG_UNITS, item.unit),
    availableStock,
    status: availableStock > 0 ? 'available' : 'out_of_stock',
    photoUri: thumbnailUri ?? photoUri ?? imageUri,
  };
}

/** The first items of a branch's catalogue, for the sale screen to show before the search has finished. */
export const posCatalogSnapshotService = {
  peek: (businessId: string, branchId: string): PosCatalogSnapshot | null =>
    snapshots.peek(businessId, branchId),

  load: (businessId: string, branchId: string): Promise<PosCatalogSnapshot | null> =>
    snapshots.load(businessId, branchId),

  save(businessId: string, branchId: string, items: readonly PosCatalogItem[]): Promise<PosCatalogSnapshot> {
    const snapshot = { items: items.slice(0, MAX_ITEMS), updatedAt: new Date().toISOString() };
    return snapshots.save(snapshot, businessId, branchId);
  },

  async loadOrBuild(businessId: string, branchId: string): Promise<PosCatalogSnapshot | null> {
    const known = await snapshots.load(businessId, branchId);
    if (known && known.items.length > 0) return known;
    const items = await searchLocalProducts({ businessId, branchId, limit: MAX_ITEMS });
    if (items.length === 0) return null;
    const stock = await inventoryRepository.getInventoryStockByCatalogId(businessId, branchId, items);
    return posCatalogSnapshotService.save(
      businessId,
      branchId,
      items.map((item) => toPosItem(item, stock.get(item.id))),
    );
  },

  prewarm: (businessId: string, branchId: string): Promise<PosCatalogSnapshot | null> =>
    posCatalogSnapshotService.loadOrBuild(businessId, branchId),
};

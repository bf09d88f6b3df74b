import type { CatalogItem } from '@/apps/korvel/offline/catalog/records';
import type { InventoryRow } from './records';

export interface InventoryPageQuery {
  businessId: string;
  branchId: string;
  limit?: number;
  after?: string | null;
}

// Stand-in: no stock can be entered on this device yet.
export const inventoryRepository = {
  /** Current stock by catalogue item; an item without any is missing. */
  getInventoryStockByCatalogId: async (
    _businessId: string,
    _branchId: string,
    _items: readonly CatalogItem[],
  ): Promise<ReadonlyMap<string, number>> => new Map(),

  listInventoryCursorPage: async (
    _query: InventoryPageQuery,
  ): Promise<{ rows: InventoryRow[]; nextCursor: string | null }> => ({ rows: [], nextCursor: null }),
};

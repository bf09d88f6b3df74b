import type { InventoryPolicy, ItemKind } from '@/apps/korvel/offline/catalog/records';

// Stand-in: the fields that the first paint of the stock list needs. The inventory adds the rest.

/** A catalogue item with its stock in one branch. */
export interface InventoryRow {
  businessId: string;
  branchId: string;
  productId: string;
  variantId?: string;
  name: string;
  categoryName: string;
  currentStock: number;
  unit: string;
  lowStockThreshold: number;
  status: 'normal' | 'low_stock' | 'out_of_stock' | 'expiring' | 'expired';
  lastMovementAt?: string;
  itemKind?: ItemKind;
  inventoryPolicy?: InventoryPolicy;
}

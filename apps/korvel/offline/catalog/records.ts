// Stand-in: the fields of a sellable item that the first paint of the sale screen needs. The catalogue adds the rest.

/** How a sale moves the stock of an item. */
export type InventoryPolicy = 'direct' | 'recipe' | 'none' | 'optional_consumables';
export type ItemKind = 'stock_item' | 'menu_item' | 'service' | 'package' | 'membership_plan';

/** From this quantity on, a sale unit costs less. */
export interface WholesaleTier {
  minQuantity: number;
  unitPrice: number;
  unitLabel?: string;
  baseUnitQuantity?: number;
}

/** A product or one of its variants, as it is sold in one branch. */
export interface CatalogItem {
  id: string;
  productId: string;
  variantId?: string;
  name: string;
  sellingPrice: number;
  dealerPrice?: number;
  costPrice?: number;
  wholesalePrice?: number;
  wholesaleMinQuantity?: number;
  wholesaleTiers?: WholesaleTier[];
  tracksMeters?: boolean;
  metersPerUnit?: number;
  categoryName: string;
  unit: string;
  barcode?: string;
  sku?: string;
  thumbnailUri?: string;
  photoUri?: string;
  imageUri?: string;
  itemKind?: ItemKind;
  inventoryPolicy?: InventoryPolicy;
}

// Stand-in: the fields of a sellable item that the first paint of the sale screen needs. The catalogue adds the rest.

export type InventoryPolicy = 'direct' | 'recipe' | 'none';
export type ItemKind = 'stock_item' | 'menu_item';

export interface WholesaleTier {
  minQuantity: number;
  price: number;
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

import type {
  CatalogProduct,
  InventoryPolicy,
  PricedGoods,
  WholesaleTier,
} from '@/apps/korvel/offline/catalog/records';

/** A tier as it is typed. */
export interface WholesaleTierRow {
  /** Of the row on screen alone. */
  id: string;
  minQuantity: string;
  unitPrice: string;
  unitLabel: string;
  /** Blank counts as "1". */
  baseUnitQuantity?: string;
}

/** A product as it is typed: a half-entered number stays as it is until somebody saves. */
export interface ProductEditorValue {
  itemKind: 'stock_item' | 'service';
  inventoryPolicy?: InventoryPolicy;
  name: string;
  brand: string;
  size: string;
  categoryId: string;
  sellingPrice: string;
  dealerPrice?: string;
  tracksMeters?: boolean;
  metersPerUnit?: string;
  /** A single wholesale price stands for one tier where there are no rows. */
  wholesalePrice: string;
  wholesaleMinQuantity: string;
  wholesaleTiers?: WholesaleTierRow[];
  costPrice: string;
  purchasePackName: string;
  purchasePackQuantity: string;
  purchasePackCost: string;
  unit: string;
  sku: string;
  barcode: string;
  description: string;
  openingStock: string;
  lowStockAlertMode: 'fixed_quantity' | 'percentage';
  lowStockAlertValue: string;
  expiryDate?: string;
}

export const blankProduct: ProductEditorValue = {
  itemKind: 'stock_item',
  inventoryPolicy: 'direct',
  name: '',
  brand: '',
  size: '',
  categoryId: '',
  sellingPrice: '',
  dealerPrice: '',
  tracksMeters: false,
  metersPerUnit: '',
  wholesalePrice: '',
  wholesaleMinQuantity: '',
  wholesaleTiers: [],
  costPrice: '',
  purchasePackName: '',
  purchasePackQuantity: '',
  purchasePackCost: '',
  unit: 'pcs',
  sku: '',
  barcode: '',
  description: '',
  openingStock: '0',
  lowStockAlertMode: 'fixed_quantity',
  lowStockAlertValue: '10',
  expiryDate: '',
};

/** The rows that are edited and validated. */
export function tierRowsOf(
  value: Pick<ProductEditorValue, 'wholesaleTiers' | 'wholesalePrice' | 'wholesaleMinQuantity' | 'unit'>,
): WholesaleTierRow[] {
  if (value.wholesaleTiers?.length) return value.wholesaleTiers;
  const { wholesalePrice: unitPrice, wholesaleMinQuantity: minQuantity, unit: unitLabel } = value;
  if (!unitPrice.trim() && !minQuantity.trim()) return [];
  return [{ id: 'legacy', minQuantity, unitPrice, unitLabel, baseUnitQuantity: '1' }];
}

export const newTierRow = (unit: string): WholesaleTierRow => ({
  id: `tier-${Date.now()}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`,
  minQuantity: '',
  unitPrice: '',
  unitLabel: unit.trim() || 'pcs',
  baseUnitQuantity: '1',
});

export const toTierRow = (tier: WholesaleTier, index: number, unit: string): WholesaleTierRow => ({
  id: `tier-${index}-${tier.minQuantity}`,
  minQuantity: String(tier.minQuantity),
  unitPrice: String(tier.unitPrice),
  unitLabel: tier.unitLabel ?? unit,
  baseUnitQuantity: String(tier.baseUnitQuantity ?? 1),
});

const textOf = (value: number | undefined) => (value === undefined ? '' : String(value));

/** The prices, costs and codes of a stored product or variant as the form shows them. */
export function pricedTexts(goods: PricedGoods, unit: string) {
  return {
    name: goods.name,
    sellingPrice: String(goods.sellingPrice),
    dealerPrice: textOf(goods.dealerPrice),
    tracksMeters: goods.tracksMeters ?? false,
    metersPerUnit: textOf(goods.metersPerUnit),
    wholesalePrice: textOf(goods.wholesalePrice),
    wholesaleMinQuantity: textOf(goods.wholesaleMinQuantity),
    wholesaleTiers: (goods.wholesaleTiers ?? []).map((tier, index) => toTierRow(tier, index, unit)),
    costPrice: textOf(goods.costPrice),
    purchasePackName: goods.purchasePackName ?? '',
    purchasePackQuantity: textOf(goods.purchasePackQuantity),
    purchasePackCost: textOf(goods.purchasePackCost),
    sku: goods.sku ?? '',
    barcode: goods.barcode ?? '',
  };
}

/** Stock, alert and expiry stay as in a new product: changing a product leaves them alone. */
export const toEditorValue = (product: CatalogProduct): ProductEditorValue => ({
  ...blankProduct,
  ...pricedTexts(product, product.unit),
  itemKind: product.itemKind === 'service' ? 'service' : 'stock_item',
  inventoryPolicy: product.inventoryPolicy,
  brand: product.brand ?? '',
  size: product.size ?? '',
  categoryId: product.categoryId,
  unit: product.unit,
  description: product.description ?? '',
});

import { rowsToCsv } from '@/platform/values/csvText';

export const INVENTORY_CSV_HEADERS = [
  'product_name',
  'category',
  'retail_price',
  'dealer_price',
  'wholesale_price',
  'wholesale_min_quantity',
  'cost_price',
  'purchase_pack_name',
  'purchase_pack_quantity',
  'purchase_pack_cost',
  'size',
  'color',
  'unit',
  'sold_by',
  'opening_stock',
  'low_stock_threshold',
  'low_stock_alert_mode',
  'low_stock_alert_value',
  'sku',
  'barcode',
  'supplier_id',
  'brand',
  'description',
  'item_kind',
  'inventory_policy',
  'photo_uri',
] as const;

/** Only the app's own export has them. */
export const EXPORTED_HEADERS = ['meters_per_unit'] as const;

export type InventoryCsvColumn = (typeof INVENTORY_CSV_HEADERS | typeof EXPORTED_HEADERS)[number];

/** What the columns are called in other files, the app's own export among them. */
export const otherHeaders: Partial<Record<InventoryCsvColumn, readonly string[]>> = {
  product_name: ['product', 'item', 'item_name'],
  retail_price: ['selling_price', 'price'],
  dealer_price: ['dealer'],
  wholesale_price: ['wholesale'],
  wholesale_min_quantity: ['wholesale_minimum_quantity', 'wholesale_minimum', 'wholesale_qty'],
  cost_price: ['cost'],
  sold_by: ['sold_by_type'],
  opening_stock: ['stock', 'current_stock'],
  low_stock_alert_mode: ['low_stock_mode'],
  low_stock_alert_value: ['low_stock_value'],
};

/** Lines that begin like this explain the file, and are no products. */
export const isExplanation = (name: string): boolean => /^(__instructions__|#)/i.test(name);

const explanation: Partial<Record<InventoryCsvColumn, string>> = {
  product_name: '# One product a line. You may leave out any column but product_name.',
  sold_by: 'qty, qty*length or qty*weight',
  opening_stock: 'what is on hand now',
  low_stock_alert_mode: 'fixed_quantity or percentage',
  item_kind: 'stock_item, menu_item or service',
  inventory_policy: 'direct, recipe or none',
};

/** An empty form for a spreadsheet. */
export const buildInventoryTemplateCsv = (): string =>
  rowsToCsv(INVENTORY_CSV_HEADERS, [INVENTORY_CSV_HEADERS.map((column) => explanation[column])]);

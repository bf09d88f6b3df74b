import type { InventoryRow } from '@/apps/korvel/offline/inventory/records';
import type { TableColumn } from '@/apps/korvel/services/printing/exportTable';

const WEIGHT = /^(kgs?|kilograms?|g|grams?|lbs?|pounds?)$/i;
const LENGTH = /^(l?m|meters?|metres?|ft|feet|foot)$/i;

export function soldByTypeForItem({ tracksMeters, unit }: { tracksMeters?: boolean; unit: string }) {
  if (tracksMeters || LENGTH.test(unit.trim())) return 'Length';
  return WEIGHT.test(unit.trim()) ? 'Weight' : 'Quantity';
}

/** The stock as a file that the import reads back. */
export const inventoryExportColumns: ReadonlyArray<TableColumn<InventoryRow>> = [
  { title: 'Product', value: ({ name }) => name },
  { title: 'Category', value: ({ categoryName }) => categoryName },
  { title: 'Sold By Type', value: soldByTypeForItem },
  { title: 'SKU', value: ({ sku }) => sku },
  { title: 'Barcode', value: ({ barcode }) => barcode },
  { title: 'Stock', value: ({ currentStock }) => currentStock },
  { title: 'Unit', value: ({ unit }) => unit },
  { title: 'Retail Price', value: ({ sellingPrice }) => sellingPrice },
  { title: 'Dealer Price', value: ({ dealerPrice }) => dealerPrice },
  { title: 'Wholesale Price', value: ({ wholesalePrice }) => wholesalePrice },
  { title: 'Wholesale Minimum', value: ({ wholesaleMinQuantity }) => wholesaleMinQuantity },
  { title: 'Cost', value: ({ costPrice }) => costPrice },
  { title: 'Meters Per Unit', value: ({ metersPerUnit }) => metersPerUnit },
  { title: 'Low Stock Mode', value: ({ lowStockAlertMode }) => lowStockAlertMode },
  { title: 'Low Stock Value', value: ({ lowStockAlertValue }) => lowStockAlertValue },
  { title: 'Status', value: ({ status }) => status },
];

import type { InventoryPolicy, ItemKind } from '@/apps/korvel/offline/catalog/records';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import type { StockAlertMode } from '@/apps/korvel/offline/inventory/stockAlerts';
import { GENERAL_CATEGORY_NAME } from '@/apps/korvel/services/catalog/generalCategory';
import type { ProductInput } from '@/apps/korvel/services/catalog/goodsWrites';
import { productIconKeyFromUri } from '@/apps/korvel/services/catalog/productIcons';
import { readCsvLines } from '@/apps/korvel/services/support/readCsvLines';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { fillText } from '@/platform/values/filledText';
import { fnv1a } from '@/platform/values/fnv1a';
import { readAmount } from '@/platform/values/money';
import { withoutPesoSign } from '@/platform/values/savedText';
import {
  EXPORTED_HEADERS,
  INVENTORY_CSV_HEADERS,
  type InventoryCsvColumn,
  isExplanation,
  otherHeaders,
} from './inventoryCsvTemplate';
import { soldByTypeForItem } from './inventoryExportColumns';

const MOST = {
  characters: 5_000_000,
  lines: 5000,
  tooLarge: 'Choose a CSV file smaller than 5 MB.',
  tooMany: 'Import up to 5,000 inventory rows at a time.',
  empty: 'The CSV must contain the template header and at least one inventory row.',
};

/** What a line says of a product. A field whose column the file lacks is missing: it stays as it is. */
export type ImportedFields = Partial<Omit<ProductInput, 'businessId' | 'branchId' | 'categoryId'>>;

export type SoldBy = 'Quantity' | 'Length' | 'Weight';

export interface InventoryCsvRow {
  rowNumber: number;
  productName: string;
  fields: ImportedFields;
  category?: string;
  soldBy?: SoldBy;
  stock?: number;
  alert?: { mode: StockAlertMode; value: number };
  /** What a spreadsheet has left of its barcode or SKU: "4.80E+12". The line goes on without. */
  lostCode?: string;
  /** Its photo lies on another website. The line goes on without. */
  hasForeignPhoto: boolean;
}

export interface InventoryCsvRowIssue {
  rowNumber: number;
  message: string;
}

export interface InventoryCsvPreview {
  rows: InventoryCsvRow[];
  issues: InventoryCsvRowIssue[];
  /** Lines whose goods seem to be there, without the code that the line has. Known once the branch's goods are. */
  twins?: readonly InventoryCsvRow[];
  /** Of the file's exact content. */
  fileKey: string;
}

const normalHeader = (text: string) =>
  text
    .trim()
    .toLowerCase()
    .replace(/[\s-]+/g, '_');

function placesOf(header: readonly string[]): ReadonlyMap<InventoryCsvColumn, number> {
  const names = header.map(normalHeader);
  const places = new Map<InventoryCsvColumn, number>();
  for (const column of [...INVENTORY_CSV_HEADERS, ...EXPORTED_HEADERS]) {
    const accepted: readonly string[] = [column, ...(otherHeaders[column] ?? [])];
    const place = names.findIndex((name) => accepted.includes(name));
    if (place >= 0) places.set(column, place);
  }
  if (!places.has('product_name')) {
    throw new UserActionError('Missing required template columns: product_name.');
  }
  return places;
}

class RowIssue extends Error {}

const kinds: readonly ItemKind[] = ['stock_item', 'menu_item', 'service', 'membership_plan', 'package'];
const policies: readonly InventoryPolicy[] = ['direct', 'recipe', 'optional_consumables', 'none'];
const soldBy: Readonly<Record<string, SoldBy>> = {
  qty: 'Quantity',
  quantity: 'Quantity',
  'qty*length': 'Length',
  length: 'Length',
  'qty*weight': 'Weight',
  weight: 'Weight',
};
const usualUnits = { Length: 'm', Weight: 'kg' };

/**
 * Long numbers come out of a spreadsheet as "4.80E+12", without their last digits, or as "4800016641234.00". Undefined where
 * digits are gone.
 */
function readCode(text: string): string | undefined {
  const [, first = '', decimals = '', exponent] = /^(\d)(?:[.,](\d+))?E\+(\d+)$/i.exec(text) ?? [];
  if (exponent) return decimals.length === Number(exponent) ? first + decimals : undefined;
  return text.replace(/^(\d{8,})[.,]0+$/, '$1');
}

function readRow(
  cell: (column: InventoryCsvColumn) => string | undefined,
  rowNumber: number,
): InventoryCsvRow {
  const productName = cell('product_name') ?? '';
  if (!productName) throw new RowIssue(fillText('Product name is required (row {row}).', { row: rowNumber }));

  /** Undefined for a blank cell and for a missing column. */
  function amount(column: InventoryCsvColumn, label: string, isWhole = false): number | undefined {
    const typed = cell(column);
    if (!typed) return undefined;
    const value = readAmount(withoutPesoSign(typed));
    if (!(Number.isFinite(value) && value >= 0)) {
      throw new RowIssue(
        fillText('{label} must be zero or a positive number (row {row}).', { label, row: rowNumber }),
      );
    }
    if (isWhole && !(Number.isInteger(value) && value >= 1)) {
      throw new RowIssue(
        fillText('{label} must be a whole number of at least 1 (row {row}).', { label, row: rowNumber }),
      );
    }
    return value;
  }

  const fields: Record<string, unknown> = { name: productName };
  const isThere = (column: InventoryCsvColumn) => cell(column) !== undefined;
  const give = (column: InventoryCsvColumn, field: keyof ImportedFields, value: unknown) => {
    if (isThere(column)) fields[field] = value;
  };
  const texts = [
    ['purchase_pack_name', 'purchasePackName'],
    ['size', 'size'],
    ['color', 'color'],
    ['supplier_id', 'supplierId'],
    ['brand', 'brand'],
    ['description', 'description'],
  ] as const;
  for (const [column, field] of texts) give(column, field, cell(column) || undefined);
  let lostCode: string | undefined;
  for (const kind of ['sku', 'barcode'] as const) {
    const typed = cell(kind) || undefined;
    const code = typed && readCode(typed);
    if (typed && !code) lostCode = typed;
    else give(kind, kind, code);
  }

  const typedSoldBy = (cell('sold_by') ?? '').toLowerCase().replace(/\s/g, '');
  const measure = soldBy[typedSoldBy];
  if (typedSoldBy && !measure) {
    throw new RowIssue(
      fillText('Sold by must be qty, qty*length, or qty*weight (row {row}).', { row: rowNumber }),
    );
  }
  const unit = cell('unit') || 'pcs';
  give('unit', 'unit', unit);
  if (measure) {
    fields.tracksMeters = measure === 'Length';
    fields.metersPerUnit =
      measure === 'Length' ? amount('meters_per_unit', 'Meters per unit') || 1 : undefined;
    // A price for a gram is none for a kilogram.
    if (measure !== 'Quantity' && soldByTypeForItem({ unit }) !== measure) fields.unit = usualUnits[measure];
  }

  const wholesale = amount('wholesale_price', 'Wholesale price');
  const wholesaleMinimum = amount('wholesale_min_quantity', 'Wholesale minimum quantity', true);
  give('wholesale_price', 'wholesalePrice', wholesale);
  if (isThere('wholesale_price')) {
    fields.wholesaleMinQuantity = wholesale === undefined ? undefined : (wholesaleMinimum ?? 1);
  }
  give('dealer_price', 'dealerPrice', amount('dealer_price', 'Dealer price'));
  give('retail_price', 'sellingPrice', amount('retail_price', 'Retail price') ?? 0);

  const packQuantity = amount('purchase_pack_quantity', 'Purchase pack quantity', true);
  const packCost = amount('purchase_pack_cost', 'Purchase pack cost');
  const ofPack = packCost !== undefined && packQuantity ? packCost / packQuantity : undefined;
  give('purchase_pack_quantity', 'purchasePackQuantity', packQuantity);
  give('purchase_pack_cost', 'purchasePackCost', packCost);
  if (isThere('purchase_pack_cost')) fields.purchaseUnitCost = ofPack;
  const cost = amount('cost_price', 'Cost price') ?? ofPack;
  if (isThere('cost_price') || ofPack !== undefined) fields.costPrice = cost;

  const kind = kinds.find((known) => known === cell('item_kind')?.toLowerCase()) ?? 'stock_item';
  give('item_kind', 'itemKind', kind);
  const usual = kind === 'service' || kind === 'membership_plan' ? 'none' : 'direct';
  const policy = policies.find((known) => known === cell('inventory_policy')?.toLowerCase()) ?? usual;
  if (isThere('inventory_policy') || isThere('item_kind')) fields.inventoryPolicy = policy;

  const photo = cell('photo_uri');
  const isOwn = ownPicture(photo) !== undefined || productIconKeyFromUri(photo) !== undefined;
  if (photo && isOwn) Object.assign(fields, { photoUri: photo, imageUri: photo, thumbnailUri: photo });

  const opening = amount('opening_stock', 'Opening stock') ?? 0;
  const threshold = amount('low_stock_threshold', 'Low-stock threshold');
  const alertValue = amount('low_stock_alert_value', 'Low-stock alert value') ?? threshold ?? 10;
  const mode = cell('low_stock_alert_mode')?.toLowerCase() === 'percentage' ? 'percentage' : 'fixed_quantity';
  const hasAlert = isThere('low_stock_threshold') || isThere('low_stock_alert_value');
  return {
    rowNumber,
    productName,
    lostCode,
    hasForeignPhoto: Boolean(photo) && !isOwn,
    fields: fields as ImportedFields,
    soldBy: measure,
    category: isThere('category') ? cell('category') || GENERAL_CATEGORY_NAME : undefined,
    stock: isThere('opening_stock') ? opening : undefined,
    alert: hasAlert ? { mode, value: alertValue } : undefined,
  };
}

/** A code that an earlier line has belongs to that one: this line goes on without it. */
function dropRepeatedCodes(rows: readonly InventoryCsvRow[]) {
  for (const kind of ['sku', 'barcode'] as const) {
    const known = new Set<string>();
    for (const { fields } of rows) {
      const code = fields[kind]?.toLowerCase();
      if (!code) continue;
      if (known.has(code)) delete fields[kind];
      known.add(code);
    }
  }
}

/** Without their codes, goods that are called the same are one product: the last line would write over the others. */
const mixedUp = (rows: readonly InventoryCsvRow[]): InventoryCsvRow[] => {
  const counts = new Map<string, number>();
  for (const { productName } of rows) {
    const name = searchForm(productName);
    counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return rows.filter(
    ({ lostCode, productName, fields: { sku, barcode } }) =>
      lostCode && !sku && !barcode && (counts.get(searchForm(productName)) ?? 0) > 1,
  );
};

/** What a file says, line by line, and what is wrong with it. */
export function parseInventoryCsv(text: string): InventoryCsvPreview {
  const [header = [], ...records] = readCsvLines(text, MOST);
  const places = placesOf(header);
  const rows: InventoryCsvRow[] = [];
  const issues: InventoryCsvRowIssue[] = [];
  records.forEach((record, index) => {
    const rowNumber = index + 2;
    const cell = (column: InventoryCsvColumn) => {
      const place = places.get(column);
      // A spreadsheet gets texts that look like formulas with an apostrophe in front.
      return place === undefined ? undefined : (record[place] ?? '').trim().replace(/^'(?=[=+\-@])/, '');
    };
    if (isExplanation(cell('product_name') ?? '')) return;
    try {
      rows.push(readRow(cell, rowNumber));
    } catch (error) {
      if (!(error instanceof RowIssue)) throw error;
      issues.push({ rowNumber, message: error.message });
    }
  });
  dropRepeatedCodes(rows);
  for (const { rowNumber, productName: name, lostCode: code = '' } of mixedUp(rows)) {
    const message = fillText(
      '{name} is there more than once, and the spreadsheet has shortened its code to {code} (row {row}).',
      { name, code, row: rowNumber },
    );
    issues.push({ rowNumber, message });
  }
  return { rows, issues, fileKey: fnv1a(text).toString(36) };
}

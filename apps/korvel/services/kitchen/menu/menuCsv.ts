import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { readCsvLines } from '@/apps/korvel/services/support/readCsvLines';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { rowsToCsv } from '@/platform/values/csvText';
import { fillText } from '@/platform/values/filledText';
import { withoutPesoSign } from '@/platform/values/savedText';
import { STATIONS } from './dish';

const MOST = {
  characters: 2_000_000,
  lines: 1000,
  tooLarge: 'Choose a menu CSV smaller than 2 MB.',
  tooMany: 'Import up to 1,000 menu items at a time.',
  empty: 'The CSV must contain a header and at least one menu item.',
};

export const MENU_CSV_HEADERS = [
  'menu_name',
  'category',
  'selling_price',
  'preparation_station',
  'size',
  'available',
  'sku',
  'barcode',
] as const;
type Column = (typeof MENU_CSV_HEADERS)[number];

const headings: Record<Column, string> = {
  menu_name: 'menu name|product/menu name|product menu name|product name|item name|name',
  category: 'category|menu category|product category',
  selling_price: 'selling price|retail price|price|menu price',
  preparation_station: 'preparation station|prep station|station',
  size: 'size|size/variant|variant|portion',
  available: 'available|availability|status',
  sku: 'sku|item code|product code',
  barcode: 'barcode|bar code',
};

/** What a line says. A field whose column the file lacks is undefined: it stays as it is. */
export interface MenuCsvRow {
  rowNumber: number;
  menuName: string;
  /** Absent: a dish that is known keeps its own. */
  sellingPrice?: number;
  category?: string;
  preparationStation?: string;
  size?: string;
  available?: boolean;
  sku?: string;
  barcode?: string;
}

const normalizeHeader = (text: string): string =>
  text
    .replace(/^\uFEFF/, '')
    .replace(/\([^)]*\)/g, '')
    .replace(/\b(required|optional)\b/gi, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();

/** An empty form for a spreadsheet, with one dish as an example. */
export const buildMenuTemplateCsv = (): string =>
  rowsToCsv(MENU_CSV_HEADERS, [
    [
      '__INSTRUCTIONS__ - REQUIRED menu name',
      'Optional; defaults to Menu',
      'Required number',
      'counter, bar, kitchen, grill, or dessert',
      'Optional size label',
      'yes or no; defaults to yes',
      'Optional unique SKU',
      'Optional unique barcode',
    ],
    ['Sample Iced Coffee', 'Drinks', 120, 'bar', 'Regular', 'yes', 'MENU-001', ''],
  ]);

function placesOf(header: readonly string[]): ReadonlyMap<Column, number> {
  const names = header.map(normalizeHeader);
  const places = new Map<Column, number>();
  for (const column of MENU_CSV_HEADERS) {
    const accepted = headings[column].split('|').map(normalizeHeader);
    const place = names.findIndex((name) => accepted.includes(name));
    if (place >= 0) places.set(column, place);
  }
  const missing = (['menu_name', 'selling_price'] as const).find((column) => !places.has(column));
  if (missing) {
    throw new UserActionError(
      fillText(
        'Missing required column: {column}. Accepted headings include Product/Menu Name and Selling Price.',
        { column: missing },
      ),
    );
  }
  return places;
}

const SOLD_OUT = ['no', 'false', '0', 'sold out', 'unavailable'];

/** What a line says of a dish, or what is wrong with it. */
function readRow(cell: (column: Column) => string | undefined, rowNumber: number): MenuCsvRow | string {
  const menuName = cell('menu_name') ?? '';
  if (!menuName) return 'Row {row}: Menu name is required';
  const sellingPrice = readOptionalNumber(withoutPesoSign(cell('selling_price') ?? ''));
  if (sellingPrice !== undefined && !(sellingPrice >= 0 && Number.isFinite(sellingPrice)))
    return 'Row {row}: Selling price must be zero or positive';
  const station = cell('preparation_station')?.toLowerCase();
  const preparationStation = station === '' ? 'kitchen' : station;
  if (preparationStation !== undefined && !STATIONS.some((known) => known === preparationStation)) {
    return 'Row {row}: Invalid preparation station';
  }
  const category = cell('category');
  const available = cell('available');
  return {
    rowNumber,
    menuName,
    sellingPrice,
    preparationStation,
    category: category === '' ? 'Menu' : category,
    size: cell('size'),
    available: available === undefined ? undefined : !SOLD_OUT.includes(available.toLowerCase()),
    sku: cell('sku'),
    barcode: cell('barcode'),
  };
}

/** What a file says, line by line, and what is wrong with it. */
export function parseMenuCsv(text: string): { rows: MenuCsvRow[]; issues: string[] } {
  const [header = [], ...lines] = readCsvLines(text, MOST);
  const places = placesOf(header);
  const rows: MenuCsvRow[] = [];
  const issues: string[] = [];
  lines.forEach((line, index) => {
    const cell = (column: Column) => {
      const place = places.get(column);
      // A spreadsheet gets texts that look like formulas with an apostrophe in front.
      return place === undefined ? undefined : (line[place] ?? '').trim().replace(/^'(?=[=+\-@])/, '');
    };
    if (/^(__instructions__|#)/i.test(cell('menu_name') ?? '')) return;
    const row = readRow(cell, index + 2);
    if (typeof row === 'string') issues.push(fillText(row, { row: index + 2 }));
    else rows.push(row);
  });
  if (rows.length === 0) throw new UserActionError(issues[0] ?? 'No valid menu rows were found.');
  return { rows, issues };
}

import { readIdentity, readPhone } from '@/apps/korvel/services/imports/readCell';
import { readTables } from '@/apps/korvel/services/imports/readTables';
import { isSum } from '@/apps/korvel/services/imports/understandTable';
import { withoutSamples } from '@/apps/korvel/services/imports/withoutSamples';
import { readAmount, roundMoney } from '@/platform/values/money';
import { withoutPesoSign } from '@/platform/values/savedText';

// The kinds of sheets in which a supplier has kept things until now. Each sheet is read as one of these, and
// people may say that it is another.

export const PLENBO_WORKBOOK_TARGETS = [
  { key: 'catalogue', label: 'Catalogue' },
  { key: 'clients', label: 'Clients' },
  { key: 'account_history', label: 'Client account' },
  { key: 'quotations', label: 'Quotation' },
  { key: 'cash', label: 'Cash' },
  { key: 'billing', label: 'Billing' },
  { key: 'employees', label: 'Employees' },
  { key: 'review', label: 'Review only' },
] as const;

export type PlenboWorkbookTarget = (typeof PLENBO_WORKBOOK_TARGETS)[number]['key'];

/** The cells of a row, by the text of their column's head. */
type Row = Readonly<Record<string, string>>;

interface Counts {
  valid: number;
  warnings: number;
  duplicates: number;
  errors: number;
  create: number;
  update: number;
  skip: number;
  message: string;
}

export interface PlenboWorkbookSheet extends Counts {
  name: string;
  columns: string[];
  sourceRows: Row[];
  rows: number;
  target: PlenboWorkbookTarget;
}

export interface PlenboWorkbookCatalogueRow {
  name: string;
  model?: string;
  price: number;
  cost: number;
  /** The prices that nobody can read, as they stand there. */
  unread: string[];
  sku?: string;
  barcode?: string;
  category?: string;
  unit?: string;
  itemType?: string;
}

export interface PlenboWorkbookClientRow {
  name: string;
  address?: string;
  tin?: string;
  email?: string;
  phone?: string;
}

export interface PlenboWorkbookPreview {
  sheets: PlenboWorkbookSheet[];
  catalogueRows: PlenboWorkbookCatalogueRow[];
  clientRows: PlenboWorkbookClientRow[];
}

const MOST_SHEETS = 20;
const HEAD_WITHIN = 30;

interface Known {
  /** By these a sheet is recognized, and its line of heads found. */
  heads: readonly string[];
  /** A row that has none of them is none. */
  keys: readonly string[];
  history?: readonly string[];
}

const money = ['DATE', 'DESCRIPTION', 'PRICE', 'QUANTITY', 'ACCOUNT BALANCE'];

const KNOWN: Readonly<Record<PlenboWorkbookTarget, Known>> = {
  catalogue: {
    heads: ['ITEM', 'MODEL', 'NAME', 'PRODUCT NAME', 'RET PRICE', 'RETAIL PRICE'],
    // "ITEM" often says what kind of goods they are: "Feeds".
    keys: ['PRODUCT NAME', 'NAME', 'ITEM', 'DESCRIPTION'],
  },
  clients: {
    heads: ['COMPANY NAME', 'CLIENT', 'ADDRESS', 'TIN', 'EMAIL', 'CONTACT NUMBER'],
    keys: ['COMPANY NAME', 'CLIENT', 'NAME'],
  },
  account_history: {
    heads: ['SALES INVOICE NO', 'SI BILL DATE', 'CHARGE SALES', 'PAID', 'QUOTATION', 'SOA'],
    keys: ['SALES INVOICE NO', 'SI BILL DATE', 'CHARGE SALES'],
    history: ['SALES INVOICE NUMBER', 'SI BILL DATE', 'CHARGE SALES', 'CLIENT'],
  },
  quotations: {
    heads: ['SN', 'DESCRIPTION', 'UNIT PRICE', 'QTY UOM', 'TOTAL'],
    keys: ['SN', 'DESCRIPTION', 'DATE'],
    history: ['QUOTATION', 'CUSTOMER', 'DATE'],
  },
  cash: { heads: money, keys: ['DATE', 'DESCRIPTION'], history: ['DATE', 'AMOUNT', 'CASH'] },
  billing: { heads: money, keys: ['DATE', 'DESCRIPTION'], history: ['BILL', 'DATE', 'AMOUNT'] },
  employees: {
    heads: ['EMPLOYEE NUMBER', 'NAME'],
    keys: ['EMPLOYEE NUMBER', 'NAME'],
    history: ['EMPLOYEE NUMBER', 'NAME'],
  },
  review: { heads: [], keys: [] },
};

const PRICES = ['RET. PRICE', 'RETAIL PRICE', 'PRICE', 'UNIT PRICE'];
const COSTS = ['INTERNAL COST', 'COST PRICE', 'COST'];
const PHONES = ['CONTACT NUMBER', 'PHONE', 'CONTACT'];
const CONTACTS = ['TIN', 'EMAIL', ...PHONES];

/** The columns that are saved of a sheet, beside the names. */
const TAKEN: Partial<Record<PlenboWorkbookTarget, ReadonlyArray<readonly string[]>>> = {
  catalogue: [
    ...[PRICES, COSTS, ['MODEL'], ['SKU'], ['BARCODE'], ['CATEGORY'], ['UNIT', 'UOM']],
    ['ITEM TYPE', 'TYPE'],
  ],
  clients: [['ADDRESS'], ['TIN'], ['EMAIL'], PHONES],
};

const formOf = (text: string) =>
  text
    .toUpperCase()
    .replace(/[^A-Z0-9]+/g, ' ')
    .trim();

const hasColumn = (columns: readonly string[], names: readonly string[]) => {
  const forms = names.map(formOf);
  return columns.some((column) => forms.includes(formOf(column)));
};

/** The first column that bears any of the names. */
function columnOf(row: Row, names: readonly string[]): string | undefined {
  const forms = names.map(formOf);
  return Object.keys(row).find((name) => forms.includes(formOf(name)));
}

const cell = (row: Row, names: readonly string[]): string => (row[columnOf(row, names) ?? ''] ?? '').trim();

/** The column with the surest name that is filled; else the first one. */
const nameColumnOf = (row: Row, target: PlenboWorkbookTarget): string | undefined =>
  KNOWN[target].keys.map((key) => columnOf(row, [key])).find((column) => column && row[column]?.trim()) ??
  Object.keys(row)[0];

const nameIn = (row: Row, target: PlenboWorkbookTarget) =>
  (row[nameColumnOf(row, target) ?? ''] ?? '').trim();

/** The headings of what would be left in the file. */
export function leftInSheet({ sourceRows, columns, target }: PlenboWorkbookSheet): string[] {
  const taken = TAKEN[target];
  if (!taken) return [];
  const used = new Set(
    sourceRows.flatMap((row) => [nameColumnOf(row, target), ...taken.map((names) => columnOf(row, names))]),
  );
  return columns.filter((column) => !used.has(column) && sourceRows.some((row) => row[column]?.trim()));
}

/** "PHP 1,250" and "₱ 900"; what is no price counts as none. */
function readPrice(text: string): number {
  const amount = readAmount(withoutPesoSign(text));
  return amount > 0 ? roundMoney(amount) : 0;
}

/** "22,50" was meant as a price. "On request" was not. */
const isUnread = (text: string) => /\d/.test(text) && Number.isNaN(readAmount(withoutPesoSign(text)));

const NAMES: ReadonlyArray<readonly [RegExp, PlenboWorkbookTarget]> = [
  [/INVENTORY/, 'catalogue'],
  [/^CLIENTS$/, 'clients'],
  [/CLIENT ACCOUNT/, 'account_history'],
  [/QUOTATION/, 'quotations'],
  [/CASH/, 'cash'],
  [/BILLING/, 'billing'],
  [/EMPLOYEE/, 'employees'],
];

const headsIn = (cells: readonly string[], { heads }: Known) => {
  const forms = new Set(cells.map(formOf));
  return heads.filter((head) => forms.has(head)).length;
};

function targetOf(name: string, rows: ReadonlyArray<readonly string[]>): PlenboWorkbookTarget {
  const form = formOf(name);
  const byName = NAMES.find(([pattern]) => pattern.test(form))?.[1];
  if (byName) return byName;
  let best: PlenboWorkbookTarget = 'review';
  let most = 0;
  for (const { key } of PLENBO_WORKBOOK_TARGETS) {
    const found = Math.max(0, ...rows.slice(0, HEAD_WITHIN).map((cells) => headsIn(cells, KNOWN[key])));
    // Two that fit as well as each other: somebody has to say.
    if (found === most && found > 0) best = 'review';
    if (found > most) [best, most] = [key, found];
  }
  return best;
}

export function describeSheet(
  records: readonly Row[],
  columns: readonly string[],
  target: PlenboWorkbookTarget,
): Counts {
  const count = records.length;
  if (target === 'catalogue' || target === 'clients') {
    const named = records.filter((row) => nameIn(row, target)).length;
    const reachable = records.filter((row) => cell(row, CONTACTS)).length;
    const unpriced = hasColumn(columns, PRICES) ? 0 : named;
    const isCatalogue = target === 'catalogue';
    return {
      valid: named,
      create: named,
      errors: count - named,
      skip: count - named,
      update: 0,
      duplicates: 0,
      warnings: isCatalogue ? count - named + unpriced : Math.max(0, named - reachable),
      message: !isCatalogue
        ? 'Company, address, TIN, email, and contact number are mapped.'
        : hasColumn(columns, ['MODEL'])
          ? 'MODEL, NAME, and RET. PRICE are mapped.'
          : 'Name and price can be mapped; model is optional.',
    };
  }
  return {
    valid: count,
    warnings: count,
    skip: count,
    duplicates: 0,
    errors: 0,
    create: 0,
    update: 0,
    message:
      target === 'review'
        ? 'Assign this sheet to a supported import type before confirmation.'
        : hasColumn(columns, KNOWN[target].history ?? [])
          ? 'Historical data is read on this device. It stays in your file: nothing of it is saved.'
          : 'These rows are read for you to check. They stay in your file.',
  };
}

const textOrNone = (text: string) => text || undefined;
const identityOrNone = (text: string) => textOrNone(readIdentity(text));

const rowsOf = (sheets: readonly PlenboWorkbookSheet[], wanted: PlenboWorkbookTarget) =>
  sheets.flatMap(({ target, sourceRows }) =>
    target === wanted ? sourceRows.map((row) => ({ row, name: nameIn(row, wanted) })) : [],
  );

export const catalogueRowsFromSheets = (
  sheets: readonly PlenboWorkbookSheet[],
): PlenboWorkbookCatalogueRow[] =>
  rowsOf(sheets, 'catalogue')
    .filter(({ name }) => name)
    .map(({ row, name }) => ({
      name,
      model: textOrNone(cell(row, ['MODEL'])),
      price: readPrice(cell(row, PRICES)),
      cost: readPrice(cell(row, COSTS)),
      unread: [PRICES, COSTS].map((names) => cell(row, names)).filter(isUnread),
      sku: identityOrNone(cell(row, ['SKU'])),
      barcode: identityOrNone(cell(row, ['BARCODE'])),
      category: textOrNone(cell(row, ['CATEGORY'])),
      unit: textOrNone(cell(row, ['UNIT', 'UOM'])),
      itemType: textOrNone(cell(row, ['ITEM TYPE', 'TYPE'])),
    }));

export const clientRowsFromSheets = (sheets: readonly PlenboWorkbookSheet[]): PlenboWorkbookClientRow[] =>
  rowsOf(sheets, 'clients')
    .filter(({ name }) => name)
    .map(({ row, name }) => ({
      name,
      address: textOrNone(cell(row, ['ADDRESS'])),
      tin: identityOrNone(cell(row, ['TIN'])),
      email: identityOrNone(cell(row, ['EMAIL'])),
      phone: readPhone(readIdentity(cell(row, PHONES))) || undefined,
    }));

const previewOf = (sheets: PlenboWorkbookSheet[]): PlenboWorkbookPreview => ({
  sheets,
  catalogueRows: catalogueRowsFromSheets(sheets),
  clientRows: clientRowsFromSheets(sheets),
});

function sheetOf(name: string, all: ReadonlyArray<readonly unknown[]>): PlenboWorkbookSheet {
  const rows = all.map((cells) => Array.from(cells, (text) => String(text ?? '').trim()));
  const target = targetOf(name, rows);
  const known = KNOWN[target];
  const scores = rows.slice(0, HEAD_WITHIN).map((cells) => headsIn(cells, known));
  const head = Math.max(0, scores.indexOf(Math.max(...scores)));
  const columns = (rows[head] ?? []).map((text, index) => text || `COLUMN ${index + 1}`);
  const sourceRows = rows
    .slice(head + 1)
    .map((cells) => Object.fromEntries(columns.map((column, index) => [column, cells[index] ?? ''])))
    .filter((row) => nameIn(row, target) && !isSum(nameIn(row, target)));
  return {
    name,
    columns,
    sourceRows,
    target,
    rows: sourceRows.length,
    ...describeSheet(sourceRows, columns, target),
  };
}

/** Shows what a file holds. Nothing is written. */
export function previewPlenboWorkbook(fileName: string, bytes: Uint8Array): PlenboWorkbookPreview {
  const tables = readTables(fileName, bytes).slice(0, MOST_SHEETS);
  const sheets = tables.map(({ name, isSheet, rows }) => sheetOf(isSheet ? name : 'Sheet1', rows));
  const own = withoutSamples(
    sheets.map(({ sourceRows }) => sourceRows),
    isSample,
  );
  return previewOf(
    sheets.map((sheet, index) => {
      const sourceRows = own[index] ?? [];
      const counts = describeSheet(sourceRows, sheet.columns, sheet.target);
      return { ...sheet, sourceRows, rows: sourceRows.length, ...counts };
    }),
  );
}

export const mapPlenboWorkbookSheet = (
  { sheets }: PlenboWorkbookPreview,
  name: string,
  target: PlenboWorkbookTarget,
): PlenboWorkbookPreview =>
  previewOf(
    sheets.map((sheet) =>
      sheet.name === name
        ? { ...sheet, target, ...describeSheet(sheet.sourceRows, sheet.columns, target) }
        : sheet,
    ),
  );

export const PLENBO_TEMPLATE_SHEETS = [
  [
    'Catalogue',
    {
      Item: 'Sample spare part',
      Type: 'Equipment',
      Model: '',
      SKU: '',
      Barcode: '',
      Unit: 'pc',
      'Internal Cost': 900,
      'Retail Price': 1250,
      Status: 'Active',
    },
  ],
  [
    'Clients',
    {
      client_name: 'Sample Client',
      contact_person: 'Maria Santos',
      phone: '09171234567',
      email: 'client@example.com',
      address: 'Tagum City, Davao del Norte',
      tin: '',
      credit_limit: 0,
    },
  ],
  [
    'Client Account',
    {
      client_name: 'Sample Client',
      sales_invoice_no: 'SI-0001',
      bill_date: '2026-08-08',
      charge_sales: 1250,
      paid: 0,
      quotation_no: 'Q-0001',
      po_no: '',
      soa_no: '',
      repair_date: '',
      unit_serial: '',
      status: 'Open',
    },
  ],
  [
    'Employees',
    {
      employee_name: 'Sample Employee',
      role: 'Cashier',
      phone: '09171234567',
      email: '',
      address: '',
      start_date: '2026-08-08',
      status: 'Active',
    },
  ],
] as const;

const SAMPLE_NAMES = new Set<string>(PLENBO_TEMPLATE_SHEETS.map(([, sample]) => Object.values(sample)[0]));

const isSample = (row: Row) => Object.values(row).some((text) => SAMPLE_NAMES.has(text));

import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import Papa from 'papaparse';
import { readWorkbook } from '@/apps/korvel/services/payroll/readWorkbook';
import { buildXlsx } from '@/apps/korvel/services/printing/xlsxFile';
import { readSavedText } from '@/platform/values/savedText';

// One workbook with which a business begins: its goods, its customers, its people and their pay. Sheets and columns are known by
// the words that people use for them.

export type SetupScope = 'catalogue' | 'customers' | 'employees' | 'payroll';

/** By the column that an import calls it. */
export type SetupRow = Readonly<Record<string, string>>;

export interface SetupWorkbook {
  rows: Readonly<Record<SetupScope, SetupRow[]>>;
  /** Sheets that hold something of which nobody knows what it is. */
  ignored: string[];
}

const keyOf = (text: unknown): string =>
  String(text)
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '');

type Columns = Readonly<Record<string, readonly string[]>>;

/** What an import calls a column, and what people call it, the surest name first. The first column may be named anything. */
const GOODS: Columns = {
  product_name: ['product_name', 'name', 'item', 'description', 'service_name', 'menu_item', 'ingredient'],
  description: ['details', 'description'],
  category: ['category', 'type', 'item type'],
  retail_price: ['selling_price', 'retail price', 'ret. price', 'price', 'service price'],
  wholesale_price: ['wholesale_price'],
  wholesale_min_quantity: ['wholesale_min_quantity'],
  cost_price: ['cost', 'cost price', 'internal cost'],
  opening_stock: ['opening_stock', 'stock', 'quantity', 'qty', 'on hand'],
  low_stock_threshold: ['low_stock_threshold', 'reorder level'],
  unit: ['unit', 'uom'],
  sku: ['sku'],
  barcode: ['barcode'],
  brand: ['brand'],
  size: ['size', 'model', 'variant'],
  item_kind: ['item_kind'],
  inventory_policy: ['inventory_policy'],
};
const CUSTOMERS: Columns = {
  customer_name: [
    ...['customer_name', 'customer', 'client', 'company name', 'business name', 'member', 'patient'],
    ...['guest', 'name'],
  ],
  phone: ['phone', 'contact number', 'mobile'],
  email: ['email', 'email address'],
  address: ['address'],
  notes: ['notes'],
};
const PEOPLE: Columns = {
  full_name: ['full_name', 'employee name', 'employee', 'staff', 'provider', 'trainer', 'name'],
  employee_number: ['employee_number', 'employee id'],
  phone: ['phone', 'contact number', 'mobile'],
  email: ['email', 'email address'],
  address: ['address'],
  department: ['department'],
  position: ['position_title', 'position', 'job title', 'role'],
  base_rate: ['base_rate', 'salary', 'rate'],
  salary_type: ['compensation_type', 'salary type'],
  pay_schedule: ['pay_frequency', 'pay_schedule'],
  status: ['status'],
  employment_type: ['employment_type'],
  hire_date: ['hire_date', 'hired at'],
  allowance: ['allowance', 'allowance amount'],
  fixed_deduction: ['fixed_deduction'],
  pay_dates: ['pay_dates'],
  working_days: ['working_days', 'days shift'],
  shift_start: ['shift_start'],
  shift_end: ['shift_end'],
  attendance_deductions: ['attendance_deductions', 'attendance_enabled'],
  paid_leave_days: ['paid_leave_days'],
  '13th_month': ['13th_month'],
  government_deductions: ['government_deductions'],
  custom_deductions: ['custom_deductions'],
  app_access: ['app_access', 'cashier access'],
  app_role: ['app_role'],
  initial_pin: ['initial_pin'],
};
const COLUMNS: Readonly<Record<SetupScope, Columns>> = {
  catalogue: GOODS,
  customers: CUSTOMERS,
  employees: PEOPLE,
  payroll: PEOPLE,
};

/** Of a row that somebody else has sent, what a workbook could have told. The PIN that they chose would be no secret. */
export const onlyKnownColumns = (scope: SetupScope, row: SetupRow): SetupRow =>
  Object.fromEntries(
    Object.entries(row).filter(
      ([column]) => Object.hasOwn(COLUMNS[scope], column) && column !== 'initial_pin',
    ),
  );

/** What a sheet holds, by its own name and those of its columns. */
export function detectedScope(sheet: string, headers: readonly unknown[]): SetupScope | undefined {
  const text = [sheet, ...headers].map(keyOf).join(' ');
  if (/payroll|compensation|salary|payfrequency|baserate/.test(text)) return 'payroll';
  if (/employee|staff|provider|trainer/.test(text)) return 'employees';
  if (
    /client|customer|member|patient|guest|companyname/.test(text) &&
    !/account|statement|billing/.test(text)
  )
    return 'customers';
  return /inventory|catalog|product|menu|ingredient|service|item|barcode|sku/.test(text)
    ? 'catalogue'
    : undefined;
}

function rowOf(columns: Columns, headers: readonly string[], cells: readonly unknown[]): SetupRow {
  const textAt = (place: number) => String(cells[place] ?? '').trim();
  const found = Object.entries(columns).map(([column, names], index) => {
    const told = names.map((name) => textAt(headers.indexOf(keyOf(name)))).find(Boolean);
    return [column, told ?? (index === 0 ? textAt(0) : '')];
  });
  return Object.fromEntries(found.filter(([, text]) => text));
}

export function readSetupWorkbook(fileName: string, bytes: Uint8Array): SetupWorkbook {
  const isBook = /\.xlsx?$/i.test(fileName);
  const sheets = isBook
    ? readWorkbook(bytes)
    : [{ name: '', rows: Papa.parse<string[]>(readSavedText(bytes)).data }];
  const rows: Record<SetupScope, SetupRow[]> = { catalogue: [], customers: [], employees: [], payroll: [] };
  const ignored: string[] = [];
  for (const { name, rows: all } of sheets) {
    const [first = [], ...lines] = all;
    const filled = lines.filter((cells) => cells.some((cell) => String(cell ?? '').trim()));
    const scope = detectedScope(name, first);
    if (scope) {
      const headers = first.map(keyOf);
      const [nameColumn = ''] = Object.keys(COLUMNS[scope]);
      const read = filled.map((cells) => rowOf(COLUMNS[scope], headers, cells));
      rows[scope].push(...read.filter((row) => row[nameColumn]));
    } else if (filled.length > 0) ignored.push(name);
  }
  return { rows, ignored };
}

type Sheet = readonly [name: string, sample: Readonly<Record<string, string | number>>];

const SETUP_TEMPLATE: readonly Sheet[] = [
  [
    'Products & Inventory',
    {
      ...{
        product_name: 'Sample Product',
        category: 'General',
        model: '',
        selling_price: 25,
        wholesale_price: '',
      },
      ...{ cost_price: 18, unit: 'pcs', opening_stock: 50, low_stock_threshold: 10, sku: '', barcode: '' },
      ...{ brand: '', size: '', item_kind: 'stock_item', inventory_policy: 'direct' },
    },
  ],
  [
    'Customers',
    {
      customer_name: 'Sample Customer or Company',
      phone: '09171234567',
      email: '',
      address: '',
      tin: '',
      notes: '',
    },
  ],
  [
    'Employees',
    {
      ...{ full_name: 'Sample Employee', employee_number: '', phone: '', email: '', address: '' },
      ...{ department: '', position_title: '', attendance_enabled: 'TRUE' },
    },
  ],
  [
    'Payroll Setup',
    {
      ...{ employee_name: 'Sample Employee', employee_number: '', compensation_type: 'fixed_salary' },
      ...{ base_rate: 18000, pay_frequency: 'monthly' },
    },
  ],
];

const SHEET = 'xl/worksheets/sheet1.xml';

export const buildSetupTemplate = (): Promise<Uint8Array> => buildTemplate(SETUP_TEMPLATE);

/** An empty form of several sheets. Each is written as a book of its own, and bound with the others. */
export async function buildTemplate(sheets: readonly Sheet[]): Promise<Uint8Array> {
  const books = await Promise.all(
    sheets.map(async ([name, sample]) =>
      unzipSync(await buildXlsx(name, Object.keys(sample), [Object.values(sample)])),
    ),
  );
  const [first = {}] = books;
  /** Says of each sheet what the first book says of its only one. */
  const forEach = (file: string, line: RegExp, of: (line: string, number: number, index: number) => string) =>
    strToU8(
      strFromU8(first[file] ?? new Uint8Array()).replace(line, (only) =>
        books.map((_, index) => of(only, index + 1, index)).join(''),
      ),
    );
  const numbered = (only: string, number: number) => only.replace('sheet1.xml', `sheet${number}.xml`);
  return zipSync({
    ...first,
    ...Object.fromEntries(
      books.map((book, index) => [SHEET.replace('1', `${index + 1}`), book[SHEET] ?? new Uint8Array()]),
    ),
    '[Content_Types].xml': forEach(
      '[Content_Types].xml',
      /<Override PartName="\/xl\/worksheets[^>]*>/,
      numbered,
    ),
    'xl/_rels/workbook.xml.rels': forEach(
      'xl/_rels/workbook.xml.rels',
      /<Relationship [^>]*sheet1\.xml"[^>]*>/,
      (only, number) => numbered(only, number).replace(/Id="[^"]*"/, `Id="sheet${number}"`),
    ),
    'xl/workbook.xml': forEach('xl/workbook.xml', /<sheet [^>]*>/, (_, number, index) => {
      const own =
        /<sheet [^>]*>/.exec(strFromU8(books[index]?.['xl/workbook.xml'] ?? new Uint8Array()))?.[0] ?? '';
      return own
        .replace(/sheetId="\d+"/, `sheetId="${number}"`)
        .replace(/r:id="[^"]*"/, `r:id="sheet${number}"`);
    }),
  });
}

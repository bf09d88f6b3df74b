import { ofBranch } from '@/apps/korvel/offline/catalog/catalogItemRecords';
import { normalizeProductCode } from '@/apps/korvel/offline/catalog/productCodes';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { importInventoryCsv } from '@/apps/korvel/services/inventory/csv/importInventoryCsv';
import type { InventoryCsvRow } from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import { fillText } from '@/platform/values/filledText';
import { fnv1a } from '@/platform/values/fnv1a';
import type {
  PlenboWorkbookCatalogueRow,
  PlenboWorkbookClientRow,
  PlenboWorkbookPreview,
} from './plenboWorkbook';

export interface PlenboWorkbookImportResult {
  /** Stored, not offered. */
  catalogued: number;
  customers: number;
  /** Their names are there already. */
  skipped: number;
  /** Sheets of which nothing was taken. */
  reviewedSheets: string[];
  /** What was saved otherwise than it stood there. */
  issues: string[];
}

const OTHERS = 'Imported catalogue';

export const cleanCode = (text = ''): string | undefined =>
  text.toUpperCase().replace(/[^A-Z0-9-]/g, '') || undefined;

const part = (text = '') =>
  text
    .replace(/[^a-z0-9]/gi, '')
    .toUpperCase()
    .slice(0, 3) || 'GEN';

/** "SAM-EQU-GEN-001" */
export function nextSku(
  { name, itemType, model }: Pick<PlenboWorkbookCatalogueRow, 'name' | 'itemType' | 'model'>,
  taken: ReadonlySet<string>,
  sequence: number,
): string {
  const number = String(Math.max(1, sequence)).padStart(3, '0');
  const first = [name, itemType, model].map(part).concat(number).join('-');
  let sku = first;
  for (let count = 2; taken.has(sku); count += 1) sku = `${first}-${count}`;
  return sku;
}

export function nextBarcode(taken: ReadonlySet<string>, sequence: number): string {
  let number = Math.max(1, sequence);
  const written = () => `890${String(number).padStart(9, '0')}`;
  while (taken.has(written())) number += 1;
  return written();
}

interface Known {
  name: string;
  sku: string | null;
  barcode: string | null;
  isOld: number;
}

/** The lines whose goods aren't there, each with codes of its own. */
async function newGoods(branch: BranchScope, rows: readonly PlenboWorkbookCatalogueRow[]) {
  const place = ofBranch(branch);
  const known = await readRows<Known>(
    `SELECT name_form AS name, sku, barcode, status = 'archived' AS isOld FROM catalog_items WHERE ${place.sql}`,
    place.params,
  );
  const names = new Set(known.flatMap(({ name, isOld }) => (isOld ? [] : [name])));
  const taken = {
    sku: new Set(known.map(({ sku }) => sku ?? '')),
    barcode: new Set(known.map(({ barcode }) => barcode ?? '')),
  };
  const issues: string[] = [];
  const made: InventoryCsvRow[] = [];
  rows.forEach((row, index) => {
    const name = row.name.trim();
    if (names.has(searchForm(name))) return;
    names.add(searchForm(name));
    const sequence = known.length + index + 1;
    /** What other goods have, they keep: one code would ring up both. */
    const codeOf = (kind: 'sku' | 'barcode', made: () => string) => {
      const given = cleanCode(row[kind]);
      const isTaken = given !== undefined && taken[kind].has(normalizeProductCode(given));
      if (isTaken)
        issues.push(
          fillText('{name}: {code} belongs to something else, it got a new one.', { name, code: given }),
        );
      const code = given && !isTaken ? given : made();
      taken[kind].add(normalizeProductCode(code));
      return code;
    };
    made.push({
      rowNumber: index + 1,
      productName: name,
      category: row.category || OTHERS,
      hasForeignPhoto: false,
      fields: {
        sku: codeOf('sku', () => nextSku(row, taken.sku, sequence)),
        barcode: codeOf('barcode', () => nextBarcode(taken.barcode, sequence)),
        unit: row.unit || 'unit',
        sellingPrice: row.price,
        costPrice: row.cost || undefined,
        modelNumber: row.model,
      },
    });
  });
  return { made, issues };
}

async function addClients({ businessId, branchId }: BranchScope, rows: readonly PlenboWorkbookClientRow[]) {
  if (rows.length === 0) return 0;
  const known = new Set(
    (await customerService.listCustomers({ businessId })).map(({ customerName }) => searchForm(customerName)),
  );
  let added = 0;
  for (const { name, ...contact } of rows) {
    if (known.has(searchForm(name))) continue;
    known.add(searchForm(name));
    await customerService.createCustomer({
      ...contact,
      ...{ businessId, branchId, customerName: name, legalName: name },
    });
    added += 1;
  }
  return added;
}

/** Adds what isn't there by name. Stopped in the middle, the same workbook adds the rest. */
export async function importPlenboWorkbookMasterData({
  businessId,
  branchId,
  preview,
  onProgress,
}: BranchScope & {
  preview: PlenboWorkbookPreview;
  onProgress?: (done: number) => void;
}): Promise<PlenboWorkbookImportResult> {
  const branch = { businessId, branchId };
  const { catalogueRows, clientRows, sheets } = preview;
  const { made, issues } = await newGoods(branch, catalogueRows);
  const { created } =
    made.length > 0
      ? await importInventoryCsv({
          ...branch,
          onProgress,
          preview: {
            rows: made,
            issues: [],
            notTaken: [],
            fileKey: fnv1a(JSON.stringify(made)).toString(36),
          },
        })
      : { created: 0 };
  const customers = await addClients(branch, clientRows);
  return {
    catalogued: created,
    customers,
    skipped: catalogueRows.length - created + (clientRows.length - customers),
    reviewedSheets: sheets.flatMap(({ name, target }) =>
      target === 'catalogue' || target === 'clients' ? [] : [name],
    ),
    issues,
  };
}

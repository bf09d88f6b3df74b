import { ofBranch } from '@/apps/korvel/offline/catalog/catalogItemRecords';
import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { factForm } from '@/apps/korvel/offline/catalog/nameForm';
import { normalizeProductCode } from '@/apps/korvel/offline/catalog/productCodes';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customersImport } from '@/apps/korvel/services/customers/customersImport';
import {
  type FileChange,
  type FileImport,
  namesOf,
  type Saving,
} from '@/apps/korvel/services/imports/fileImport';
import { importInventoryCsv } from '@/apps/korvel/services/inventory/csv/importInventoryCsv';
import type { InventoryCsvRow } from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import { fillText } from '@/platform/values/filledText';
import { fnv1a } from '@/platform/values/fnv1a';
import {
  leftInSheet,
  type PlenboWorkbookCatalogueRow,
  type PlenboWorkbookClientRow,
  type PlenboWorkbookPreview,
} from './plenboWorkbook';

export interface PlenboWorkbookImportResult {
  /** Stored, not offered. */
  catalogued: number;
  customers: number;
  /** Their names are there already. */
  skipped: number;
  /** Sheets of which nothing was taken. */
  reviewedSheets: string[];
  /** Notes on what was saved otherwise than it stood there. */
  issues: string[];
  /** The import was stopped before the end: the same workbook adds the rest. */
  isStopped?: boolean;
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
  sku: string | null;
  barcode: string | null;
}

/** Two models of one name are two products. What one of them doesn't say tells them not apart. */
const isSameGoods = (one: Goods, other: Goods) =>
  factForm(one.name) === factForm(other.name) &&
  (!one.model || !other.model || factForm(one.model) === factForm(other.model));

type Goods = Pick<PlenboWorkbookCatalogueRow, 'name' | 'model'> & { price: number };

/** The lines whose goods aren't there, each with codes of its own. */
async function newGoods(branch: BranchScope, rows: readonly PlenboWorkbookCatalogueRow[]) {
  const place = ofBranch(branch);
  const known = await readRows<Known>(
    `SELECT sku, barcode FROM catalog_items WHERE ${place.sql}`,
    place.params,
  );
  const there = new Map<string, Goods[]>();
  const add = (goods: Goods) =>
    there.set(factForm(goods.name), [...(there.get(factForm(goods.name)) ?? []), goods]);
  for (const { name, modelNumber, sellingPrice } of await products.find(branch, {
    where: "status = 'active'",
  })) {
    add({ name, model: modelNumber, price: sellingPrice });
  }
  const taken = {
    sku: new Set(known.map(({ sku }) => sku ?? '')),
    barcode: new Set(known.map(({ barcode }) => barcode ?? '')),
  };
  const issues: string[] = [];
  const made: InventoryCsvRow[] = [];
  const skipped: string[] = [];
  /** The names of goods that are there at another price, which they keep. */
  const pricedApart: string[] = [];
  rows.forEach((row, index) => {
    const name = row.name.trim();
    const goods = { name, model: row.model, price: row.price };
    const same = there.get(factForm(name))?.find((other) => isSameGoods(goods, other));
    if (same) {
      skipped.push(name);
      if (row.price && same.price !== row.price) pricedApart.push(name);
      return;
    }
    add(goods);
    for (const value of row.unread) {
      issues.push(fillText('{name}: "{value}" is no amount, and is left out.', { name, value }));
    }
    const sequence = known.length + index + 1;
    /** Codes that other goods have stay theirs: one code would ring up both. */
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
  return { made, skipped, pricedApart, issues };
}

const clientsOf = (branch: BranchScope, rows: readonly PlenboWorkbookClientRow[]): Promise<FileImport> =>
  customersImport(
    branch,
    '',
    rows.map(({ name, ...contact }, index) => ({
      row: index + 2,
      cells: { customer_name: name, ...contact },
    })),
    { areFirms: true },
  );

/** Works out what would become of a workbook's lines. */
export async function plenboImport(
  { businessId, branchId }: BranchScope,
  name: string,
  preview: PlenboWorkbookPreview,
): Promise<FileImport> {
  const branch = { businessId, branchId };
  const { made, skipped, pricedApart, issues } = await newGoods(branch, preview.catalogueRows);
  const clients = await clientsOf(branch, preview.clientRows);
  const left = new Set(preview.sheets.flatMap(leftInSheet));
  const unpriced = made.filter(({ fields }) => !fields.sellingPrice).map(({ productName }) => productName);
  return {
    name,
    total: made.length + clients.total,
    choices: clients.choices,
    async review(choices) {
      const people = await clients.review(choices);
      const goods = made.map(({ productName, category = '', fields }): FileChange => {
        const told = [
          ['Price', fields.sellingPrice],
          ['Cost', fields.costPrice],
          ['Model', fields.modelNumber],
          ['Unit', fields.unit],
          ['Category', category],
          ['SKU', fields.sku],
        ] as const;
        const values = told.flatMap(([label, value]) =>
          value === undefined ? [] : [{ label, to: String(value) }],
        );
        return { name: productName, outcome: 'new', values };
      });
      const known = skipped.map((name): FileChange => ({ name, outcome: 'same', values: [] }));
      return {
        changes: [...goods, ...people.changes, ...known],
        issues: [...issues.map((message) => ({ message })), ...people.issues],
        notes: [
          ...(left.size > 0 ? [fillText('Not taken: {names}', { names: [...left].join(', ') })] : []),
          ...(pricedApart.length > 0
            ? [
                fillText('They keep their price, though this file has another: {count} ({names})', {
                  count: pricedApart.length,
                  names: namesOf(pricedApart),
                }),
              ]
            : []),
          ...(unpriced.length > 0
            ? [
                fillText('Without a price: {count} ({names})', {
                  count: unpriced.length,
                  names: namesOf(unpriced),
                }),
              ]
            : []),
        ],
        questions: [],
      };
    },
    async save(_, saving) {
      const { catalogued, customers, issues, isStopped } = await importPlenboWorkbookMasterData({
        businessId,
        branchId,
        preview,
        ...saving,
      });
      return {
        added: catalogued + customers,
        updated: 0,
        isStopped,
        issues: issues.map((message) => ({ message })),
      };
    },
  };
}

/** Adds what isn't there by name. Stopped in the middle, the same workbook adds the rest. */
export async function importPlenboWorkbookMasterData({
  businessId,
  branchId,
  preview,
  onProgress,
  isStopped,
}: BranchScope & Saving & { preview: PlenboWorkbookPreview }): Promise<PlenboWorkbookImportResult> {
  const branch = { businessId, branchId };
  const { catalogueRows, clientRows, sheets } = preview;
  const { made, issues } = await newGoods(branch, catalogueRows);
  const goods =
    made.length > 0
      ? await importInventoryCsv({
          ...branch,
          onProgress,
          isStopped,
          preview: {
            rows: made,
            issues: [],
            notTaken: [],
            fileKey: fnv1a(JSON.stringify(made)).toString(36),
          },
        })
      : { created: 0, isStopped: false };
  const { created } = goods;
  const clients = await clientsOf(branch, clientRows);
  const people = await clients.save(clients.choices, {
    isStopped: () => goods.isStopped || Boolean(isStopped?.()),
    onProgress: (done) => onProgress?.(made.length + done),
  });
  const { added: customers } = people;
  return {
    ...((goods.isStopped || people.isStopped) && { isStopped: true }),
    catalogued: created,
    customers,
    skipped: catalogueRows.length - created + (clientRows.length - customers),
    reviewedSheets: sheets.flatMap(({ name, target }) =>
      target === 'catalogue' || target === 'clients' ? [] : [name],
    ),
    issues,
  };
}

import { ofBranch } from '@/apps/korvel/offline/catalog/catalogItems';
import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findCodeOwners, listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import { normalizeProductCode } from '@/apps/korvel/offline/catalog/productCodes';
import type { CatalogProduct, CatalogScope } from '@/apps/korvel/offline/catalog/records';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { csvImports } from '@/apps/korvel/offline/inventory/csvImports';
import type { MovementInput } from '@/apps/korvel/offline/inventory/records';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { newCodesOf, requireFreeCodes } from '@/apps/korvel/services/catalog/branchCodes';
import {
  createdRecord,
  noteChanges,
  updatedRecord,
} from '@/apps/korvel/services/catalog/catalogChangeRecords';
import { createCategory } from '@/apps/korvel/services/catalog/categoryWrites';
import { ensureGeneralCategory } from '@/apps/korvel/services/catalog/generalCategory';
import { buildCatalogProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { storeLowStockAlerts } from '@/apps/korvel/services/inventory/stockCommands';
import { requireRight } from '@/apps/korvel/services/session/requireRight';
import { fillText } from '@/platform/filledText';
import { namedUuid } from '@/platform/namedUuid';
import type { InventoryCsvPreview, InventoryCsvRow } from './parseInventoryCsv';

/**
 * So many lines are stored as one. A file that is stopped, or an app that is closed, goes on behind the last of them. In a
 * browser a step costs by the pages that it touches: fewer lines would write the same pages more often.
 */
const ROWS_OF_A_STEP = 500;
const SOURCE = 'csv_import';

export interface InventoryCsvImportResult {
  created: number;
  updated: number;
  total: number;
  /** Stopped before the end: the same file goes on from there. */
  isStopped: boolean;
}

interface Matches {
  /** By the number of the line. */
  products: ReadonlyMap<number, CatalogProduct>;
  variantRows: ReadonlyArray<InventoryCsvRow>;
  tornRows: ReadonlyArray<InventoryCsvRow>;
}

/** The products that lines speak of: by code, else, for a line without any, by name. */
async function matchRows(
  scope: CatalogScope,
  rows: readonly InventoryCsvRow[],
  together?: Together,
): Promise<Matches> {
  const codesOf = (kind: 'sku' | 'barcode') => rows.flatMap(({ fields }) => fields[kind] ?? []);
  const bySku = await findCodeOwners(scope, 'sku', codesOf('sku'), together);
  const byBarcode = await findCodeOwners(scope, 'barcode', codesOf('barcode'), together);
  const ownersOf = ({ fields: { sku, barcode } }: InventoryCsvRow) => [
    ...new Set([
      ...(bySku.get(normalizeProductCode(sku)) ?? []),
      ...(byBarcode.get(normalizeProductCode(barcode)) ?? []),
    ]),
  ];
  const ids = rows.flatMap(ownersOf);
  const found = new Map(
    (await products.getMany(scope, ids, together)).map((product) => [product.id, product]),
  );
  const ofVariants = new Set((await variants.getMany(scope, ids, together)).map(({ id }) => id));

  const uncoded = rows.filter(({ fields }) => !fields.sku && !fields.barcode);
  const byName = new Map<string, CatalogProduct>();
  const branch = ofBranch(scope);
  for (const slice of inSlices([...new Set(uncoded.map((row) => searchForm(row.productName)))], 400)) {
    const named = await products.find(
      scope,
      {
        // The list of what is sold is found by name, the products themselves are not.
        where: `id IN (SELECT id FROM catalog_items WHERE ${branch.sql} AND status = 'active'
          AND name_form IN (${placeholders(slice.length)}) AND variant_id IS NULL)`,
        params: [...branch.params, ...slice],
      },
      together,
    );
    for (const product of named) byName.set(searchForm(product.name), product);
  }

  const matched = new Map<number, CatalogProduct>();
  const variantRows: InventoryCsvRow[] = [];
  const tornRows: InventoryCsvRow[] = [];
  for (const row of rows) {
    const owners = ownersOf(row);
    if (owners.some((id) => ofVariants.has(id))) variantRows.push(row);
    else if (owners.length > 1) tornRows.push(row);
    const product = found.get(owners[0] ?? '') ?? (owners.length === 0 ? nameMatch(row) : undefined);
    if (product) matched.set(row.rowNumber, product);
  }
  function nameMatch({ fields, productName }: InventoryCsvRow) {
    return fields.sku || fields.barcode ? undefined : byName.get(searchForm(productName));
  }
  return { products: matched, variantRows, tornRows };
}

/** Adds what only the branch's own products can tell: asked before anything is written. */
export async function checkInventoryCsv(
  scope: CatalogScope,
  preview: InventoryCsvPreview,
): Promise<InventoryCsvPreview> {
  const { variantRows, tornRows } = await matchRows(scope, preview.rows);
  const issues = [
    ...preview.issues,
    ...variantRows.map(({ rowNumber, productName }) => ({
      rowNumber,
      message: fillText('{name} is a size of another product. Take this line out (row {row}).', {
        name: productName,
        row: rowNumber,
      }),
    })),
    ...tornRows.map(({ rowNumber }) => ({
      rowNumber,
      message: fillText('SKU and barcode belong to two different products (row {row}).', { row: rowNumber }),
    })),
  ].sort((a, b) => a.rowNumber - b.rowNumber);
  return { ...preview, issues };
}

async function categoryIds(
  scope: CatalogScope,
  rows: readonly InventoryCsvRow[],
  createdBy: string,
  together: Together,
): Promise<ReadonlyMap<string, string>> {
  const known = new Map(
    (await listLocalCategories(scope, together)).map(({ id, name }) => [name.trim().toLowerCase(), id]),
  );
  for (const { category } of rows) {
    const key = category?.toLowerCase();
    if (!category || !key || known.has(key)) continue;
    const made = await createCategory({ ...scope, name: category, createdBy, source: SOURCE }, together);
    known.set(key, made.id);
  }
  return known;
}

/** Stores some lines: their products, what is on hand of them, and from when on that is low. */
async function importRows(
  scope: CatalogScope,
  rows: readonly InventoryCsvRow[],
  { userId, generalId }: { userId: string; generalId: string },
  together: Together,
): Promise<{ created: number; updated: number }> {
  const categories = await categoryIds(scope, rows, userId, together);
  const { products: known } = await matchRows(scope, rows, together);
  const by = { createdBy: userId, source: SOURCE };
  // Two lines may speak of one product: the later one goes on from what the first has made of it.
  const now = new Map<string, CatalogProduct>();
  const byName = new Map<string, string>();
  const productOf = new Map<InventoryCsvRow, string>();
  const fresh = new Set<string>();
  for (const row of rows) {
    const { fields, category, productName } = row;
    const categoryId = category && categories.get(category.toLowerCase());
    const isUncoded = !fields.sku && !fields.barcode;
    const before =
      known.get(row.rowNumber) ??
      (isUncoded ? now.get(byName.get(searchForm(productName)) ?? '') : undefined);
    const current = before && (now.get(before.id) ?? before);
    const product: CatalogProduct = current
      ? { ...current, ...fields, ...(categoryId && { categoryId }), status: 'active' }
      : buildCatalogProduct({
          sellingPrice: 0,
          unit: 'pcs',
          ...fields,
          ...scope,
          name: productName,
          categoryId: categoryId || generalId,
        });
    if (!current) fresh.add(product.id);
    now.set(product.id, product);
    if (isUncoded) byName.set(searchForm(productName), product.id);
    productOf.set(row, product.id);
  }

  const written = [...now.values()];
  const before = new Map([...known.values()].map((product) => [product.id, product]));
  await requireFreeCodes(
    written.map((product) =>
      newCodesOf(before.get(product.id) ?? { ...product, sku: '', barcode: '' }, product),
    ),
    together,
  );
  const saved = await products.save(written, together);
  await noteChanges(
    saved.map((product) => {
      const old = before.get(product.id);
      return old ? updatedRecord('product', old, product, by) : createdRecord('product', product, by);
    }),
    together,
  );

  const counted = new Map(
    rows.flatMap((row) => (row.stock === undefined ? [] : [[productOf.get(row) ?? '', row.stock]])),
  );
  const items = [...counted.keys()].map((productId) => ({ productId }));
  const levels = await levelsOf(scope, items, together);
  const movements = levels.flatMap(({ productId, quantity }): MovementInput[] => {
    const quantityDelta = roundQuantity((counted.get(productId) ?? 0) - quantity);
    const reason = 'CSV inventory import';
    return quantityDelta === 0
      ? []
      : [{ ...scope, productId, type: 'stock_count', quantityDelta, reason, createdBy: userId }];
  });
  await recordStock(movements, together);
  const alerts = new Map(rows.flatMap((row) => (row.alert ? [[productOf.get(row) ?? '', row.alert]] : [])));
  await storeLowStockAlerts(
    [...alerts].map(([id, alert]) => ({ ...scope, id, ...alert })),
    together,
  );
  return { created: fresh.size, updated: written.length - fresh.size };
}

/**
 * Brings the products of a branch, and their stock, to what a file says. Told to stop, it ends after the step that it is
 * at; the same file then goes on from there, also after a restart.
 */
export async function importInventoryCsv({
  businessId,
  branchId,
  preview,
  onProgress,
  isStopped = () => false,
}: CatalogScope & {
  preview: InventoryCsvPreview;
  onProgress?: (done: number) => void;
  isStopped?: () => boolean;
}): Promise<InventoryCsvImportResult> {
  const scope = { businessId, branchId };
  await requireRight('inventory.adjust');
  const { userId } = await requireRight('products.edit');
  await requireRight('products.create');
  const generalId = (await ensureGeneralCategory(scope, userId)).category.id;
  const id = namedUuid('csv import', branchId, preview.fileKey);
  const total = preview.rows.length;
  const progress = (await csvImports.get(scope, id)) ?? { done: 0, created: 0, updated: 0 };
  let { done, created, updated } = progress;
  onProgress?.(done);
  while (done < total && !isStopped()) {
    const rows = preview.rows.slice(done, done + ROWS_OF_A_STEP);
    const stored = await writeTogether(async (together) => {
      const step = await importRows(scope, rows, { userId, generalId }, together);
      const next = {
        done: done + rows.length,
        created: created + step.created,
        updated: updated + step.updated,
      };
      await csvImports.save([{ id, ...scope, ...next, updatedAt: '' }], together);
      return next;
    });
    ({ done, created, updated } = stored);
    onProgress?.(done);
  }
  if (done < total) return { created, updated, total, isStopped: true };
  // Read in again another day, it brings everything to its numbers again.
  await csvImports.remove(scope, [id]);
  await mutationAuditService.record({
    businessId,
    branchId,
    eventType: 'inventory.csv_imported',
    module: 'Inventory',
    action: 'Inventory CSV imported',
    summary: `${created} products created, ${updated} updated`,
    entityType: 'inventory',
    entityId: branchId,
    relatedRoute: '/korvel/inventory',
    actor: { id: userId },
    source: 'local_offline',
  });
  return { created, updated, total, isStopped: false };
}

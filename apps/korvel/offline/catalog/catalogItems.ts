import { declareTable, readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import type { SqlValue } from '@/platform/sqlite';
import './catalogKinds';
import type { CatalogItem, CatalogProduct, CatalogVariant } from './records';

// What a branch sells, a row for each product and each variant, in the order of their names. The file itself keeps the
// rows in step with the products and variants, whoever writes those: a person, the sync, a restore, a reset.
//
// Other tables of the business's file may be joined with it, by `id` (of the variant, else of the product): stock, say.

const COLUMNS = `business_id, branch_id, status, name_form, id, product_id, variant_id, category_id, sku, barcode,
  item_kind, inventory_policy, search_text`;

const itemsOfProducts = `INSERT INTO catalog_items (${COLUMNS})
  SELECT business_id, branch_id, status, name_form, id, id, NULL, category_id, sku, barcode,
    item_kind, inventory_policy, search_text
  FROM products`;

/** A variant of an archived product is not sold, and without a code of its own it has the product's. */
const itemsOfVariants = `INSERT INTO catalog_items (${COLUMNS})
  SELECT v.business_id, v.branch_id, CASE p.status WHEN 'active' THEN v.status ELSE p.status END,
    p.name_form || ' ' || v.name_form, v.id, p.id, v.id, p.category_id,
    coalesce(v.sku, p.sku), coalesce(v.barcode, p.barcode), p.item_kind, p.inventory_policy,
    p.search_text || ' ' || v.search_text
  FROM variants v JOIN products p ON p.business_id = v.business_id AND p.id = v.product_id`;

const rebuildItemsOf = (row: string, productId: string) => `
  DELETE FROM catalog_items WHERE business_id = ${row}.business_id AND product_id = ${productId};
  ${itemsOfProducts} WHERE business_id = ${row}.business_id AND id = ${productId};
  ${itemsOfVariants} WHERE v.business_id = ${row}.business_id AND v.product_id = ${productId};`;

const triggers = [
  ['products', 'INSERT', 'NEW', 'id'],
  ['products', 'UPDATE OF value', 'NEW', 'id'],
  ['products', 'DELETE', 'OLD', 'id'],
  ['variants', 'INSERT', 'NEW', 'product_id'],
  ['variants', 'UPDATE OF value', 'NEW', 'product_id'],
  ['variants', 'DELETE', 'OLD', 'product_id'],
] as const;

declareTable({
  name: 'catalog_items',
  async prepare(sql) {
    const known = await sql.first("SELECT 1 FROM sqlite_schema WHERE name = 'catalog_items'");
    if (known) return;
    await sql.run(`CREATE TABLE catalog_items (
      business_id TEXT NOT NULL, branch_id TEXT NOT NULL, status TEXT NOT NULL, name_form TEXT NOT NULL,
      id TEXT NOT NULL, product_id TEXT NOT NULL, variant_id TEXT, category_id TEXT, sku TEXT, barcode TEXT,
      item_kind TEXT NOT NULL, inventory_policy TEXT NOT NULL, search_text TEXT NOT NULL)`);
    for (const columns of [
      'product_id',
      'id',
      // With all that a search looks at: 50,000 products are searched without reading one of their rows.
      'branch_id, status, name_form, id, search_text, category_id, sku, barcode',
      'branch_id, sku',
      'branch_id, barcode',
      'branch_id, status, category_id, name_form, id',
    ]) {
      const name = `catalog_items_by_${columns.split(', ').slice(0, 3).join('_')}`;
      await sql.run(`CREATE INDEX ${name} ON catalog_items (business_id, ${columns})`);
    }
    for (const [table, event, row, column] of triggers) {
      const name = `catalog_items_after_${table}_${event.split(' ')[0]?.toLowerCase()}`;
      await sql.run(`CREATE TRIGGER ${name} AFTER ${event} ON ${table} BEGIN
        ${rebuildItemsOf(row, `${row}.${column}`)} END`);
    }
    await sql.run(itemsOfProducts);
    await sql.run(itemsOfVariants);
  },
});

/** What an item has of its variant, where that has it. */
const ownOfVariant = [
  'dealerPrice',
  'wholesalePrice',
  'wholesaleMinQuantity',
  'wholesaleTiers',
  'tracksMeters',
  'metersPerUnit',
  'costPrice',
  'purchasePackName',
  'purchasePackQuantity',
  'purchasePackCost',
  'purchaseUnitCost',
  'color',
  'barcode',
  'sku',
] as const;

/** A product, or its variant, as it is sold. */
export function toCatalogItem(
  product: CatalogProduct,
  variant: CatalogVariant | undefined,
  categoryName: string | undefined,
): CatalogItem {
  const { updatedAt: _, supplierId: __, photoFileId: ___, ...own } = product;
  const item = { ...own, productId: product.id, categoryName: categoryName ?? 'Uncategorized' };
  if (!variant) return item;
  const filled = ownOfVariant.filter((field) => (variant[field] ?? '') !== '');
  return {
    ...item,
    ...Object.fromEntries(filled.map((field) => [field, variant[field]])),
    id: variant.id,
    variantId: variant.id,
    name: `${product.name} ${variant.name}`,
    sellingPrice: variant.sellingPrice,
    size: variant.name || product.size,
    availability: variant.availability,
    status: product.status === 'active' ? variant.status : product.status,
  };
}

export interface SqlPart {
  sql: string;
  params: readonly SqlValue[];
}

interface ItemQuery {
  /** Over the rows described above. */
  where: SqlPart;
  /** Goes before the name in the order. */
  rank?: SqlPart;
  /** Where the page before ended. */
  after?: readonly SqlValue[];
  limit?: number;
}

export interface FoundItem {
  item: CatalogItem;
  place: readonly SqlValue[];
}

export async function findItems(
  { where, rank, after, limit = -1 }: ItemQuery,
  together?: Together,
): Promise<FoundItem[]> {
  const order = rank ? 'rank, name_form, id' : 'name_form, id';
  const rows = await readRows<{
    product: string;
    variant: string | null;
    category: string | null;
    rank: number;
    name_form: string;
    id: string;
  }>(
    `SELECT p.value AS product, v.value AS variant, c.name AS category, found.rank, found.name_form, found.id
     FROM (
       SELECT * FROM (SELECT rowid AS row, name_form, id, ${rank?.sql ?? '0'} AS rank FROM catalog_items WHERE ${where.sql})
       ${after ? `WHERE (${order}) > (${after.map(() => '?').join(', ')})` : ''}
       ORDER BY ${order} LIMIT ?
     ) found
     JOIN catalog_items i ON i.rowid = found.row
     JOIN products p ON p.business_id = i.business_id AND p.id = i.product_id
     LEFT JOIN variants v ON v.business_id = i.business_id AND v.id = i.variant_id
     LEFT JOIN categories c ON c.business_id = i.business_id AND c.id = i.category_id
     ORDER BY ${order.replace(/\w+/g, 'found.$&')}`,
    [...(rank?.params ?? []), ...where.params, ...(after ?? []), limit],
    together,
  );
  return rows.map((row) => ({
    item: toCatalogItem(
      JSON.parse(row.product),
      row.variant ? JSON.parse(row.variant) : undefined,
      row.category ?? undefined,
    ),
    place: rank ? [row.rank, row.name_form, row.id] : [row.name_form, row.id],
  }));
}

export async function countItems({ sql, params }: SqlPart, together?: Together): Promise<number> {
  const [found] = await readRows<{ count: number }>(
    `SELECT count(*) AS count FROM catalog_items WHERE ${sql}`,
    params,
    together,
  );
  return found?.count ?? 0;
}

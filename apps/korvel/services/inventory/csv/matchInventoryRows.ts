import { ofBranch } from '@/apps/korvel/offline/catalog/catalogItems';
import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findCodeOwners } from '@/apps/korvel/offline/catalog/catalogSearch';
import { normalizeProductCode } from '@/apps/korvel/offline/catalog/productCodes';
import type { CatalogProduct, CatalogScope, CatalogVariant } from '@/apps/korvel/offline/catalog/records';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import { fillText } from '@/platform/values/filledText';
import type { InventoryCsvPreview, InventoryCsvRow } from './parseInventoryCsv';

/** What a line speaks of: a product, or with a size's own code that size. */
type Match = { product: CatalogProduct; variant?: CatalogVariant };

export interface Matches {
  /** By the number of the line. */
  matched: ReadonlyMap<number, Match>;
  variantRows: ReadonlyArray<InventoryCsvRow>;
  tornRows: ReadonlyArray<InventoryCsvRow>;
}

/** The products and sizes that are called like this in a list. */
async function findByName(scope: CatalogScope, names: readonly string[], together?: Together) {
  const found = new Map<string, { product?: string; variant?: string }>();
  const branch = ofBranch(scope);
  for (const slice of inSlices([...new Set(names.map((name) => searchForm(name)))], 400)) {
    const rows = await readRows<{ name_form: string; product_id: string; variant_id: string | null }>(
      `SELECT name_form, product_id, variant_id FROM catalog_items
       WHERE ${branch.sql} AND status = 'active' AND name_form IN (${placeholders(slice.length)})`,
      [...branch.params, ...slice],
      together,
    );
    for (const { name_form: name, product_id: product, variant_id: variant } of rows) {
      found.set(name, { ...found.get(name), ...(variant ? { variant } : { product }) });
    }
  }
  return found;
}

/** The products and sizes that lines speak of: by code, else, for a line without any, a product by name. */
export async function matchRows(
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
  const named = await findByName(
    scope,
    rows.map(({ productName }) => productName),
    together,
  );
  const coded = rows.flatMap(ownersOf);
  const ownVariants = new Map(
    (await variants.getMany(scope, coded, together)).map((variant) => [variant.id, variant]),
  );
  const wanted = [
    ...coded,
    ...[...ownVariants.values()].map(({ productId }) => productId),
    ...[...named.values()].flatMap(({ product }) => product ?? []),
  ];
  const known = new Map(
    (await products.getMany(scope, [...new Set(wanted)], together)).map((product) => [product.id, product]),
  );

  const matched = new Map<number, Match>();
  const variantRows: InventoryCsvRow[] = [];
  const tornRows: InventoryCsvRow[] = [];
  for (const row of rows) {
    const owners = ownersOf(row);
    const variant = owners.flatMap((id) => ownVariants.get(id) ?? [])[0];
    // A size without a barcode is listed with that of its product.
    const others = owners.filter((id) => id !== variant?.id && id !== variant?.productId);
    const isCoded = row.fields.sku || row.fields.barcode;
    const byName = named.get(searchForm(row.productName));
    const product = known.get(variant?.productId ?? owners[0] ?? (isCoded ? '' : (byName?.product ?? '')));
    if (variant ? others.length > 0 : owners.length > 1) tornRows.push(row);
    else if (!variant && byName?.variant && searchForm(product?.name ?? '') !== searchForm(row.productName)) {
      variantRows.push(row);
    } else if (product) matched.set(row.rowNumber, { product, variant });
  }
  return { matched, variantRows, tornRows };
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
      message: fillText(
        '{name} is a size of another product. Give this line its SKU or barcode, or take it out (row {row}).',
        {
          name: productName,
          row: rowNumber,
        },
      ),
    })),
    ...tornRows.map(({ rowNumber }) => ({
      rowNumber,
      message: fillText('SKU and barcode belong to two different products (row {row}).', { row: rowNumber }),
    })),
  ].sort((a, b) => a.rowNumber - b.rowNumber);
  return { ...preview, issues };
}

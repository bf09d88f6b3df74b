import { ofBranch } from '@/apps/korvel/offline/catalog/catalogItems';
import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findCodeOwners } from '@/apps/korvel/offline/catalog/catalogSearch';
import {
  barcodeForms,
  type CodeKind,
  isInternalBarcode,
  normalizeProductCode,
} from '@/apps/korvel/offline/catalog/productCodes';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/records';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { fillText } from '@/platform/values/filledText';
import type { InventoryCsvPreview, InventoryCsvRow } from './parseInventoryCsv';

/** What a line speaks of: a product, or with a size's own code that size. */
interface Match {
  product: CatalogProduct;
  variant?: CatalogVariant;
  /** What the goods have, and is not the line's to change. */
  keeps?: ReadonlyArray<CodeKind | 'name'>;
}

export interface Matches {
  /** By the number of the line. */
  matched: ReadonlyMap<number, Match>;
  /** Goods that are called like the line, and lack the code that it has: the same ones, most likely. */
  twins: ReadonlyMap<number, Match>;
  variantRows: ReadonlyArray<InventoryCsvRow>;
  tornRows: ReadonlyArray<InventoryCsvRow>;
}

/** The products and sizes that are called like this in a list. */
async function findByName(scope: BranchScope, names: readonly string[], together?: Together) {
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

/** A spreadsheet takes the zero off the start of a barcode. The goods keep theirs. */
const keptBarcode = (own = '', given = ''): CodeKind[] =>
  own && barcodeForms(given).slice(1).includes(normalizeProductCode(own)) ? ['barcode'] : [];

/** Nothing where the goods have another code of that kind: two makers' sardines are called the same. */
function twinOf({ fields }: InventoryCsvRow, match: Match | undefined): Match | undefined {
  const goods = match?.variant ?? match?.product;
  const [first, ...others] = (['barcode', 'sku'] as const).filter((kind) => fields[kind]);
  if (!match || !goods || !first) return undefined;
  // One that the shop has made up itself gives way to the maker's.
  const isMadeUp =
    first === 'barcode' && isInternalBarcode(goods.barcode) && !isInternalBarcode(fields.barcode);
  if (goods[first] && !isMadeUp) return undefined;
  return { ...match, keeps: ['name', ...others.filter((kind) => goods[kind])] };
}

/** The products and sizes that lines speak of: by code, else, for a line without any, a product by name. */
export async function matchRows(
  scope: BranchScope,
  rows: readonly InventoryCsvRow[],
  together?: Together,
): Promise<Matches> {
  const codesOf = (kind: CodeKind) => rows.flatMap(({ fields }) => fields[kind] ?? []);
  const bySku = await findCodeOwners(scope, 'sku', codesOf('sku'), together);
  const byBarcode = await findCodeOwners(
    scope,
    'barcode',
    codesOf('barcode').flatMap(barcodeForms),
    together,
  );
  const ownersOf = ({ fields: { sku, barcode = '' } }: InventoryCsvRow) => {
    const ofBarcode = barcodeForms(barcode).flatMap((form) => byBarcode.get(form) ?? []);
    return [...new Set([...(bySku.get(normalizeProductCode(sku)) ?? []), ...ofBarcode.slice(0, 1)])];
  };
  const named = await findByName(
    scope,
    rows.map(({ productName }) => productName),
    together,
  );
  const coded = rows.flatMap(ownersOf);
  const wantedSizes = [...coded, ...[...named.values()].flatMap(({ variant }) => variant ?? [])];
  const sizes = new Map(
    (await variants.getMany(scope, wantedSizes, together)).map((variant) => [variant.id, variant]),
  );
  const wanted = [
    ...coded,
    ...[...sizes.values()].map(({ productId }) => productId),
    ...[...named.values()].flatMap(({ product }) => product ?? []),
  ];
  const known = new Map(
    (await products.getMany(scope, [...new Set(wanted)], together)).map((product) => [product.id, product]),
  );
  const matchOf = (id: string | undefined): Match | undefined => {
    const variant = sizes.get(id ?? '');
    const product = known.get(variant?.productId ?? id ?? '');
    return product && { product, variant };
  };

  const matched = new Map<number, Match>();
  const twins = new Map<number, Match>();
  const spokenOf = new Set<string>();
  const variantRows: InventoryCsvRow[] = [];
  const tornRows: InventoryCsvRow[] = [];
  for (const row of rows) {
    const owners = ownersOf(row);
    const size = owners.find((id) => sizes.has(id));
    const byName = named.get(searchForm(row.productName));
    const isCoded = row.fields.sku || row.fields.barcode;
    const match = matchOf(size ?? owners[0] ?? (isCoded ? undefined : byName?.product));
    // A size without a barcode is listed with that of its product.
    const others = owners.filter((id) => id !== size && id !== match?.product.id);
    const namesake = byName?.product ?? byName?.variant ?? '';
    // Of two lines that are called the same, one can be these goods.
    const twin = match || spokenOf.has(namesake) ? undefined : twinOf(row, matchOf(namesake));
    if (others.length > 0) tornRows.push(row);
    else if (twin) {
      twins.set(row.rowNumber, twin);
    } else if (
      !size &&
      byName?.variant &&
      searchForm(match?.product.name ?? '') !== searchForm(row.productName)
    ) {
      variantRows.push(row);
    } else if (match) {
      const keeps = keptBarcode((match.variant ?? match.product).barcode, row.fields.barcode);
      matched.set(row.rowNumber, { ...match, keeps });
    }
    spokenOf.add(match ? (match.variant ?? match.product).id : namesake);
  }
  return { matched, twins, variantRows, tornRows };
}

/** Adds what only the branch's own products can tell: asked before anything is written. */
export async function checkInventoryCsv(
  scope: BranchScope,
  preview: InventoryCsvPreview,
): Promise<InventoryCsvPreview> {
  const { twins, variantRows, tornRows } = await matchRows(scope, preview.rows);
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
  return { ...preview, issues, twins: preview.rows.filter(({ rowNumber }) => twins.has(rowNumber)) };
}

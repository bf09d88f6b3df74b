/*
 * Changes many stored products and variants in one go, once from edited table rows and once from
 * SKU suggestions. Both functions follow the same path: gather the input into maps by id or code,
 * load the records concerned, build changed copies, save them, then note the change. Every read
 * and write takes the same `all` that `within` hands over, so a step added here must take it too.
 * The loaded records stay untouched, because the notes compare them with the copies.
 */
import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findCodeOwners } from '@/apps/korvel/offline/catalog/catalogSearch';
import { isGeneratedOrOpaqueSku, normalizeProductCode } from '@/apps/korvel/offline/catalog/productCodes';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { noteChanges, updatedRecord } from './catalogChangeRecords';
import { withPriceFromCost } from './markupPricing';

/** One edited row of the stock table. A variant shares unit and category with its product. */
export interface InventoryCatalogItemEdit extends BranchScope {
  productId: string;
  variantId?: string;
  sellingPrice?: number;
  costPrice?: number;
  unit?: string;
  categoryId?: string;
  updatedBy?: string;
}

type Edited = Pick<InventoryCatalogItemEdit, 'sellingPrice' | 'costPrice' | 'unit' | 'categoryId'>;

/**
 * Undefined fields are dropped because spreading them would overwrite an earlier edit or the
 * stored value. Zero and the empty string stay, so a price of 0 is an edit.
 */
const givenOf = (fields: Edited): Edited =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));

/**
 * Rows for one id melt into one edit, and the later row wins field by field. Two variant rows of
 * product p1, one with unit "box" and one with categoryId "c1", give p1 both fields.
 */
function mergeEdits(edits: readonly InventoryCatalogItemEdit[]) {
  const ofProducts = new Map<string, Edited>();
  const ofVariants = new Map<string, Edited>();
  const add = (map: Map<string, Edited>, id: string, fields: Edited) => {
    const given = givenOf(fields);
    // A row that gives nothing makes no entry, so its record is neither loaded nor counted as
    // matched.
    if (Object.keys(given).length > 0) map.set(id, { ...map.get(id), ...given });
  };
  for (const { productId, variantId, sellingPrice, costPrice, categoryId, unit } of edits) {
    // A blank unit counts as not given and leaves the stored one as it is.
    const shared = { categoryId, unit: unit?.trim() || undefined };
    if (variantId) add(ofVariants, variantId, { sellingPrice, costPrice });
    // The prices of a variant's row go to the variant alone; its product gets only unit and
    // category.
    add(ofProducts, productId, variantId ? shared : { ...shared, sellingPrice, costPrice });
  }
  return { ofProducts, ofVariants };
}

/** Answers how many products and variants there were to change. */
export function updateInventoryCatalogItemsBatch(
  edits: readonly InventoryCatalogItemEdit[],
  together?: Together,
): Promise<{ matchedProducts: number; matchedVariants: number }> {
  const { ofProducts, ofVariants } = mergeEdits(edits);
  // The first edit supplies the branch for both lookups and the person named in the notes, so all
  // edits of a batch must belong to one branch and one person.
  const [first] = edits;
  return within(together, async (all) => {
    if (!first) return { matchedProducts: 0, matchedVariants: 0 };
    const by = { createdBy: first.updatedBy };
    const oldProducts = await products.getMany(first, [...ofProducts.keys()], all);
    const oldVariants = await variants.getMany(first, [...ofVariants.keys()], all);
    // The old product goes along with the merged one, so that the pricing helper can tell what was
    // edited. Variants are merged without this step.
    const newProducts = oldProducts.map(
      (old): CatalogProduct => withPriceFromCost(old, { ...old, ...ofProducts.get(old.id) }),
    );
    const newVariants = oldVariants.map((old): CatalogVariant => ({ ...old, ...ofVariants.get(old.id) }));
    await products.save(newProducts, all);
    await variants.save(newVariants, all);
    // Old and new lists pair up by index, as each new list is mapped from its old one. Filtering
    // or sorting either would compare the wrong records.
    const changes = [
      ...newProducts.map((next, index) => updatedRecord('product', oldProducts[index] ?? next, next, by)),
      ...newVariants.map((next, index) => updatedRecord('variant', oldVariants[index] ?? next, next, by)),
    ];
    await noteChanges(changes, all);
    return { matchedProducts: newProducts.length, matchedVariants: newVariants.length };
  });
}

export interface SkuSuggestion {
  barcode: string;
  sku: string;
}

/** Gives products that are known by their barcode a readable SKU in place of one that a machine made. */
export function backfillSuggestedProductSkus(
  scope: BranchScope & { suggestions: readonly SkuSuggestion[]; updatedBy?: string },
  together?: Together,
): Promise<number> {
  const { businessId, branchId, suggestions, updatedBy } = scope;
  // Both codes are normalized so that they match the lookups below. If two suggestions share a
  // normalized barcode, the later one wins.
  const skuOf = new Map(
    suggestions.map(({ barcode, sku }) => [normalizeProductCode(barcode), normalizeProductCode(sku)]),
  );
  return within(together, async (all) => {
    const owners = await findCodeOwners(scope, 'barcode', [...skuOf.keys()], all);
    const taken = await findCodeOwners(scope, 'sku', [...skuOf.values()], all);
    const found = await products.getMany(scope, [...owners.values()].flat(), all);
    // A product changes only if its barcode has a non-empty suggestion, no product was found to
    // own that SKU before, and its present SKU looks generated. SKUs that people chose are
    // therefore kept.
    const changed = found.flatMap((product) => {
      const sku = skuOf.get(normalizeProductCode(product.barcode));
      return sku && !taken.has(sku) && isGeneratedOrOpaqueSku(product.sku) ? [{ ...product, sku }] : [];
    });
    if (changed.length === 0) return 0;
    await products.save(changed, all);
    // One entry stands for the whole run, with the branch as its entity and the number of changed
    // products in its text.
    await noteChanges(
      [
        {
          businessId,
          branchId,
          action: 'product_updated',
          entityType: 'catalog',
          entityId: branchId,
          entityName: 'Suggested product SKU backfill',
          newValue: `${changed.length} legacy SKUs replaced with readable catalogue SKUs`,
          changedFields: ['sku'],
          createdBy: updatedBy,
          source: 'system',
        },
      ],
      all,
    );
    return changed.length;
  });
}

/*
 * Deletes catalogue records for good, either all that a branch holds or a chosen set of products
 * and variants. Both ways go through `removeFound`, which looks up the matching ids, removes them
 * and hands them back, so the counts come from rows that were really there. Afterwards a single
 * "catalog_deleted" entry is noted under the same `all` as the deletions.
 */
import { categories, products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord, RecordQuery } from '@/apps/korvel/offline/store/businessRecord';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { fillText } from '@/platform/values/filledText';
import { noteChanges } from './catalogChangeRecords';

/**
 * The query can narrow the match further; an empty one takes everything that the table holds for
 * the scope.
 */
async function removeFound<R extends BusinessRecord>(
  table: RecordTable<R>,
  { businessId, branchId }: BranchScope,
  query: RecordQuery,
  together: Together,
): Promise<string[]> {
  // The branch limits the rows only here, since the removal below is given the business and the
  // ids alone. Ids from elsewhere must not be passed to it without this lookup.
  const rows = await table.select<{ id: string }>('id', { businessId, branchId }, query, together);
  const ids = rows.map(({ id }) => id);
  await table.remove({ businessId }, ids, together);
  return ids;
}

export interface DeletedCatalog {
  deletedProducts: number;
  deletedVariants: number;
  deletedCategories: number;
  productIds: string[];
}

/** Everything that the branch sells, for good. The categories of the whole business stay with the other branches. */
export function permanentlyDeleteBranchCatalog(
  scope: BranchScope,
  together?: Together,
): Promise<DeletedCatalog> {
  return within(together, async (all) => {
    const variantIds = await removeFound(variants, scope, {}, all);
    const productIds = await removeFound(products, scope, {}, all);
    const categoryIds = await removeFound(categories, scope, {}, all);
    // The entry is written even if the branch had nothing to delete, because its changed fields
    // are fixed and so never empty.
    await noteChanges(
      [
        {
          businessId: scope.businessId,
          branchId: scope.branchId,
          action: 'catalog_deleted',
          entityType: 'catalog',
          entityId: scope.branchId,
          entityName: 'Branch catalog',
          previousValue: `${productIds.length} products · ${variantIds.length} variants · ${categoryIds.length} categories`,
          newValue: 'Deleted',
          changedFields: ['products', 'variants', 'categories'],
          source: 'system',
        },
      ],
      all,
    );
    return {
      deletedProducts: productIds.length,
      deletedVariants: variantIds.length,
      deletedCategories: categoryIds.length,
      productIds,
    };
  });
}

/**
 * Ids that don't exist in the branch are allowed: they match no row and don't count.
 */
export interface CatalogSelection extends BranchScope {
  productIds: readonly string[];
  variantIds: readonly string[];
  deletedBy?: string;
}

/** Deletes items for good, the variants of the products included. */
export function permanentlyDeleteCatalogItems(
  { productIds, variantIds, deletedBy, ...scope }: CatalogSelection,
  together?: Together,
): Promise<Pick<DeletedCatalog, 'deletedProducts' | 'deletedVariants'>> {
  return within(together, async (all) => {
    // The column is written into the SQL as text, so it must stay a fixed name from this code; the
    // ids travel as parameters.
    async function removeAmong<R extends BusinessRecord>(
      table: RecordTable<R>,
      column: string,
      ids: readonly string[],
    ): Promise<number> {
      let count = 0;
      // A statement takes a limited number of parameters, so long selections go in slices: 1000
      // ids make three rounds of 400, 400 and 200.
      for (const slice of inSlices(ids, 400)) {
        const among = { where: `${column} IN (${placeholders(slice.length)})`, params: slice };
        count += (await removeFound(table, scope, among, all)).length;
      }
      return count;
    }
    // The names must be read before anything is removed. Only selected items are read, so variants
    // that go along with their product are counted but not named: one product with three variants
    // is told by the product's name, with "1 products · 3 variants" as the previous value.
    const gone = [
      ...(await products.getMany(scope, productIds, all)),
      ...(await variants.getMany(scope, variantIds, all)),
    ];
    const names = gone.map(({ name }) => name).sort();
    // Variants of the selected products go first. One that was also selected by itself is then no
    // longer found by the next lookup, and so is counted once.
    const ofProducts = await removeAmong(variants, 'product_id', productIds);
    const deletedVariants = ofProducts + (await removeAmong(variants, 'id', variantIds));
    const deletedProducts = await removeAmong(products, 'id', productIds);
    await noteChanges(
      [
        {
          businessId: scope.businessId,
          branchId: scope.branchId,
          action: 'catalog_deleted',
          entityType: 'catalog',
          entityId: `selection-${Date.now().toString(36)}`,
          // Nobody can look them up any more.
          entityName:
            names.length === 1 ? names.join() : fillText('{count} products', { count: names.length }),
          said: names.length > 1 ? names.join(', ') : undefined,
          previousValue: `${deletedProducts} products · ${deletedVariants} variants`,
          newValue: 'Permanently deleted',
          changedFields: ['products', 'variants'],
          createdBy: deletedBy,
        },
      ],
      all,
    );
    return { deletedProducts, deletedVariants };
  });
}

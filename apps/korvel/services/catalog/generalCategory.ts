/*
 * Keeps a fallback category in a branch and moves into it the products whose category is blank,
 * archived, a duplicate or of another branch. A read without a transaction decides whether
 * anything is wrong; if so, the same search runs again inside one, and categories, products and
 * the change record are written together. The category is found by an id derived from business and
 * branch, not by its name. The category for goods sold by weight is simpler: it is looked up by
 * name and made when it is missing.
 */
import { categories, products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findProductsIn, listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { namedUuid } from '@/platform/values/namedUuid';
import { noteChanges } from './catalogChangeRecords';
import { createCategory } from './categoryWrites';

export const GENERAL_CATEGORY_NAME = 'General Category';
export const KG_PRODUCT_CATEGORY_NAME = 'KG Product';
const GENERAL_SORT_ORDER = -1000;
const KG_SORT_ORDER = -900;

/**
 * Trims the first name only, so the second has to come without outer spaces: " general category"
 * matches "General Category".
 */
export const isCategoryNamed = (name: string, other: string): boolean =>
  name.trim().toLowerCase() === other.toLowerCase();

/**
 * The id depends on nothing but the scope, so devices that make the category apart from each other
 * arrive at the same record instead of two.
 */
export const generalCategoryId = ({ businessId, branchId }: BranchScope): string =>
  namedUuid('general category', businessId, branchId);

/**
 * Name and order are compared exactly, so a mere change of case calls for a repair. Description
 * and colour are left out: a shop may change them.
 */
const isSound = ({ name, status, sortOrder }: CatalogCategory) =>
  name === GENERAL_CATEGORY_NAME && status === 'active' && sortOrder === GENERAL_SORT_ORDER;

interface Repair {
  /**
   * Undefined while the branch has no such category yet; the repair then creates it.
   */
  general: CatalogCategory | undefined;
  /** Categories of the same name: two people made one each. */
  duplicates: CatalogCategory[];
  /** The products that belong into the general one. */
  abandoned: readonly string[];
}

/** Finds what has to be done; null when all is well, which is the rule. */
async function findRepair(scope: BranchScope, together?: Together): Promise<Repair | null> {
  // Reads the whole business and not just the branch, since a product may point to a category of
  // another branch, which has to be recognised as such.
  const known = await categories.find({ businessId: scope.businessId }, {}, together);
  const general = known.find(({ id }) => id === generalCategoryId(scope));
  const duplicates = known.filter(
    ({ id, branchId, name, status }) =>
      id !== general?.id &&
      branchId === scope.branchId &&
      status === 'active' &&
      isCategoryNamed(name, GENERAL_CATEGORY_NAME),
  );
  // A category that is not known here may still be on its way from the cloud.
  const unfit = known.filter(
    ({ id, status, branchId }) =>
      id !== general?.id && (status === 'archived' || (branchId || scope.branchId) !== scope.branchId),
  );
  // The empty string stands for products that were given no category.
  const wrong = ['', ...[...duplicates, ...unfit].map(({ id }) => id)];
  const abandoned = await findProductsIn(scope, wrong, together);
  // Archived or foreign categories alone are no reason to write; they count once a product of the
  // branch sits in one.
  if (general && isSound(general) && duplicates.length + abandoned.length === 0) return null;
  return { general, duplicates, abandoned };
}

async function repair(
  scope: BranchScope,
  createdBy: string | undefined,
  together: Together,
): Promise<number> {
  // Searches again inside the transaction, because things may have changed since the first look; a
  // repair done meanwhile ends here with 0.
  const needed = await findRepair(scope, together);
  if (!needed) return 0;
  const { general, duplicates, abandoned } = needed;
  const id = generalCategoryId(scope);
  const { businessId, branchId } = scope;
  // What stands before the spread is a default that an existing record overrides; what follows it
  // is forced, so a renamed or archived general category is restored and keeps its colour.
  const target: CatalogCategory = {
    description: 'Default category for products that have no other category.',
    color: '#2563EB',
    ...general,
    id,
    businessId,
    branchId,
    name: GENERAL_CATEGORY_NAME,
    sortOrder: GENERAL_SORT_ORDER,
    status: 'active',
    updatedAt: '',
  };
  // Archived rather than deleted, so a product that turns up later with such an id is still
  // recognised and moved by the next repair.
  const archived = duplicates.map((category) => ({ ...category, status: 'archived' as const }));
  await categories.save([target, ...archived], together);
  const moved = await products.getMany(scope, abandoned, together);
  await products.save(
    moved.map((product) => ({ ...product, categoryId: id })),
    together,
  );
  // Noted also when no product moved, for instance when just the name was put right.
  await noteChanges(
    [
      {
        businessId,
        branchId,
        action: 'category_default_applied',
        entityType: 'category',
        entityId: id,
        entityName: GENERAL_CATEGORY_NAME,
        previousValue: `${moved.length} uncategorized or orphaned products`,
        newValue: `${moved.length} products assigned to ${GENERAL_CATEGORY_NAME}`,
        changedFields: ['categoryId'],
        createdBy,
        source: 'system',
      },
    ],
    together,
  );
  return moved.length;
}

/** The category that every branch has, and that takes in what has no other. */
export async function ensureGeneralCategory(
  scope: BranchScope,
  createdBy?: string,
): Promise<{ category: CatalogCategory; migratedProductCount: number }> {
  const migratedProductCount = (await findRepair(scope))
    ? await writeTogether((together) => repair(scope, createdBy, together))
    : 0;
  const category = await categories.get(scope, generalCategoryId(scope));
  if (!category) throw new Error('Category was not found.');
  return { category, migratedProductCount };
}

/** The category of what is sold by weight. */
export async function ensureKgProductCategory(
  scope: BranchScope,
  createdBy?: string,
): Promise<CatalogCategory> {
  // Matching by name lets a category that somebody made by hand serve, whatever its id.
  const listed = await listLocalCategories(scope);
  const known = listed.find(({ name }) => isCategoryNamed(name, KG_PRODUCT_CATEGORY_NAME));
  if (known) return known;
  const { businessId, branchId } = scope;
  return createCategory({
    id: namedUuid('kg product', businessId, branchId),
    businessId,
    branchId,
    name: KG_PRODUCT_CATEGORY_NAME,
    description: 'Products priced per kilogram and sellable by either weight or peso amount.',
    color: '#0F766E',
    sortOrder: KG_SORT_ORDER,
    createdBy,
  });
}

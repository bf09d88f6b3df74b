/*
 * Checks the right of the signed-in user before each change to a category, and credits that user
 * unless the caller names someone else. Plain writes go on to categoryWrites, while the names of
 * the two standard categories lead to the functions that ensure them.
 */
import { categories } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { type CategoryInput, type CategoryPatch, createCategory, updateCategory } from './categoryWrites';
import {
  ensureGeneralCategory,
  ensureKgProductCategory,
  GENERAL_CATEGORY_NAME,
  isCategoryNamed,
  KG_PRODUCT_CATEGORY_NAME,
} from './generalCategory';

/** The categories as people change them. The two that every branch has are there once, whoever types their names. */
export const categoryService = {
  async create(input: CategoryInput): Promise<CatalogCategory> {
    const { userId } = await requireRight('products.create');
    const { businessId, branchId, name, createdBy = userId } = input;
    // Without a branch there is nothing to ensure the category for, so the name is then created
    // like any other. Only business, branch and person are passed on here; other fields of the
    // input are not used.
    if (branchId && isCategoryNamed(name, KG_PRODUCT_CATEGORY_NAME)) {
      return ensureKgProductCategory({ businessId, branchId }, createdBy);
    }
    if (branchId && isCategoryNamed(name, GENERAL_CATEGORY_NAME)) {
      return (await ensureGeneralCategory({ businessId, branchId }, createdBy)).category;
    }
    return createCategory({ ...input, createdBy });
  },

  async update(
    scope: Pick<BranchScope, 'businessId'>,
    id: string,
    patch: CategoryPatch,
  ): Promise<CatalogCategory> {
    const { userId } = await requireRight('products.edit');
    // The patch is spread last, so a createdBy in it wins over the signed-in user.
    return updateCategory(scope, id, { createdBy: userId, ...patch });
  },

  async archive(scope: Pick<BranchScope, 'businessId'>, id: string): Promise<CatalogCategory> {
    const { userId } = await requireRight('products.archive');
    // The stored name decides, so the category is read first. If there is none, the check is
    // passed over and `updateCategory` raises the error.
    const category = await categories.get(scope, id);
    if (category && isCategoryNamed(category.name, GENERAL_CATEGORY_NAME)) {
      throw new UserActionError('General Category is the required default and cannot be archived.');
    }
    return updateCategory(scope, id, { status: 'archived', createdBy: userId });
  },
};

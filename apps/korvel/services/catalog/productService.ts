import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/types';
import { type Together, within, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { followPriceChange } from './followPriceChange';
import {
  createVariant,
  type ProductPatch,
  updateProduct,
  updateVariant,
  type VariantInput,
  type VariantPatch,
} from './goodsWrites';

type OfBusiness = Pick<BranchScope, 'businessId'>;

/** The products as people change them: it asks for their right, and notes who they are. */
export const productService = {
  async update(
    scope: OfBusiness,
    id: string,
    patch: ProductPatch,
    together?: Together,
  ): Promise<CatalogProduct> {
    const { userId } = await requireRight('products.edit');
    return within(together, async (all) => {
      const product = await updateProduct(scope, id, { updatedBy: userId, ...patch }, all);
      all.afterwards.add(() => followPriceChange(product, patch));
      return product;
    });
  },

  async archive(scope: OfBusiness, id: string): Promise<CatalogProduct> {
    const { userId } = await requireRight('products.archive');
    return updateProduct(scope, id, { status: 'archived', updatedBy: userId });
  },

  /** Takes back what was archived. */
  async restore(scope: OfBusiness, id: string): Promise<CatalogProduct> {
    const { userId } = await requireRight('products.archive');
    return updateProduct(scope, id, { status: 'active', updatedBy: userId });
  },
};

/** The same for sizes and kinds of a product. */
export const variantService = {
  async create(input: VariantInput, together?: Together): Promise<CatalogVariant> {
    const { userId } = await requireRight('products.create');
    return createVariant({ createdBy: userId, ...input }, together);
  },

  async update(
    scope: OfBusiness,
    id: string,
    patch: VariantPatch,
    together?: Together,
  ): Promise<CatalogVariant> {
    const { userId } = await requireRight('products.edit');
    return within(together, async (all) => {
      const variant = await updateVariant(scope, id, { updatedBy: userId, ...patch }, all);
      all.afterwards.add(() => followPriceChange(variant, patch));
      return variant;
    });
  },

  async archive(scope: OfBusiness, id: string): Promise<CatalogVariant> {
    const { userId } = await requireRight('products.archive');
    return updateVariant(scope, id, { status: 'archived', updatedBy: userId });
  },

  /** Takes back what was archived: a size is sold where its product is. */
  async restore(scope: OfBusiness, id: string): Promise<CatalogVariant> {
    const { userId: updatedBy } = await requireRight('products.archive');
    return writeTogether(async (together) => {
      const variant = await updateVariant(scope, id, { status: 'active', updatedBy }, together);
      const product = await products.get(scope, variant.productId, together);
      if (product && product.status !== 'active') {
        await updateProduct(scope, product.id, { status: 'active', updatedBy }, together);
      }
      return variant;
    });
  },
};

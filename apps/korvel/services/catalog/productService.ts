import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/records';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { type InventoryCatalogItemEdit, updateInventoryCatalogItemsBatch } from './catalogBatches';
import {
  type CatalogSelection,
  permanentlyDeleteBranchCatalog,
  permanentlyDeleteCatalogItems,
} from './catalogDeletes';
import { followPriceChange, followPriceChanges } from './followPriceChange';
import {
  createProduct,
  createProductsBatch,
  createVariant,
  type NewProductOptions,
  type ProductInput,
  type ProductPatch,
  updateProduct,
  updateVariant,
  type VariantInput,
  type VariantPatch,
} from './goodsWrites';

type OfBusiness = Pick<BranchScope, 'businessId'>;

/** The products as people change them: it asks for their right, and notes who they are. */
export const productService = {
  search: searchLocalProducts,
  get: products.get,

  async create(input: ProductInput, options?: NewProductOptions): Promise<CatalogProduct> {
    const { userId } = await requireRight('products.create');
    return createProduct({ createdBy: userId, ...input }, options);
  },

  async createBatch(inputs: readonly ProductInput[]): Promise<CatalogProduct[]> {
    const { userId } = await requireRight('products.create');
    return createProductsBatch(inputs.map((input) => ({ createdBy: userId, ...input })));
  },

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

  async updateInventoryBatch(edits: readonly InventoryCatalogItemEdit[]) {
    const { userId } = await requireRight('products.edit');
    const matched = await updateInventoryCatalogItemsBatch(
      edits.map((edit) => ({ updatedBy: userId, ...edit })),
    );
    const [first] = edits;
    const priced = edits.flatMap(({ sellingPrice }) => (sellingPrice === undefined ? [] : { sellingPrice }));
    if (first) followPriceChanges(first, priced);
    return matched;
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

  async permanentlyDeleteBranchCatalog(scope: BranchScope) {
    await requireRight('products.archive');
    return permanentlyDeleteBranchCatalog(scope);
  },

  async permanentlyDeleteCatalogItems(selection: CatalogSelection) {
    const { userId } = await requireRight('products.archive');
    return permanentlyDeleteCatalogItems({ deletedBy: userId, ...selection });
  },
};

/** The same for sizes and kinds of a product. */
export const variantService = {
  async create(input: VariantInput): Promise<CatalogVariant> {
    const { userId } = await requireRight('products.create');
    return createVariant({ createdBy: userId, ...input });
  },

  async update(scope: OfBusiness, id: string, patch: VariantPatch): Promise<CatalogVariant> {
    const { userId } = await requireRight('products.edit');
    const variant = await updateVariant(scope, id, { updatedBy: userId, ...patch });
    followPriceChange(variant, patch);
    return variant;
  },

  async archive(scope: OfBusiness, id: string): Promise<CatalogVariant> {
    const { userId } = await requireRight('products.archive');
    return updateVariant(scope, id, { status: 'archived', updatedBy: userId });
  },
};

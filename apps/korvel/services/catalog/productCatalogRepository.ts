import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import {
  countLocalProducts,
  findLocalProductsByCode,
  getLocalProductsByIds,
  listLocalCategories,
  pageLocalProducts,
  searchLocalProducts,
} from '@/apps/korvel/offline/catalog/catalogSearch';
import { backfillSuggestedProductSkus, updateInventoryCatalogItemsBatch } from './catalogBatches';
import { permanentlyDeleteBranchCatalog, permanentlyDeleteCatalogItems } from './catalogDeletes';
import { createCategory, updateCategory } from './categoryWrites';
import {
  createProduct,
  createProductsBatch,
  createVariant,
  updateProduct,
  updateVariant,
} from './goodsWrites';

/**
 * The catalogue of a branch, for the services: they ask beforehand whether somebody may do this. Every write can be
 * part of a larger transaction, and reaches the cloud by itself.
 */
export const productCatalogRepository = {
  searchLocalProducts,
  pageLocalProducts,
  countLocalProducts,
  findLocalProductsByCode,
  getLocalProductsByIds,
  listLocalCategories,
  getProduct: products.get,
  createCategory,
  updateCategory,
  createProduct,
  createProductsBatch,
  updateProduct,
  createVariant,
  updateVariant,
  updateInventoryCatalogItemsBatch,
  backfillSuggestedProductSkus,
  permanentlyDeleteBranchCatalog,
  permanentlyDeleteCatalogItems,
};

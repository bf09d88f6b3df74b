import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { isInternalBarcode } from '@/apps/korvel/offline/catalog/productCodes';
import type { CatalogItem, CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { searchForm } from '@/platform/values/searchForm';
import { productService, variantService } from './productService';

interface NewGoods {
  name: string;
  barcode: string;
}

const FEWEST_LETTERS = 3;
const LOOKED_AT = 5;

/**
 * Finds what the shop has that a new product seems to be, by the words that both are called or asked for by.
 * With a code in hand, only goods without a maker's code count: another maker's are other goods.
 */
export async function findKnownProduct(
  scope: BranchScope,
  { name, barcode }: NewGoods,
): Promise<CatalogItem | undefined> {
  if (searchForm(name).length < FEWEST_LETTERS) return undefined;
  const found = await searchLocalProducts({ ...scope, query: name, isWhole: true, limit: LOOKED_AT });
  return found.find((item) => !barcode.trim() || !item.barcode || isInternalBarcode(item.barcode));
}

export const isCalledAlike = (a: { name: string }, b: { name: string }): boolean =>
  searchForm(a.name) === searchForm(b.name);

/** Takes a new product for one that the shop has: from now on that one has the code that was scanned. */
export async function takeKnownProduct(
  scope: BranchScope,
  { productId, variantId }: CatalogItem,
  barcode: string,
): Promise<CatalogProduct | undefined> {
  const code = barcode.trim();
  if (code && !variantId) return productService.update(scope, productId, { barcode: code });
  if (code && variantId) await variantService.update(scope, variantId, { barcode: code });
  return products.get(scope, productId);
}

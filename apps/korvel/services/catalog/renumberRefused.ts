import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { listProductCatalogSyncConflicts } from '@/apps/korvel/offline/catalog/codeConflicts';
import { wholeName } from '@/apps/korvel/offline/catalog/factsBesideName';
import {
  normalizeProductCode,
  plainSku,
  startOfSku,
  takenCodeText,
} from '@/apps/korvel/offline/catalog/productCodes';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { freeSku, updateProduct } from './goodsWrites';

/**
 * Two phones that are apart make the same SKU for what bears the same name. Nobody typed it, and nobody has to mend it: the
 * one that the cloud refuses gets the next number.
 */
export async function renumberRefused(scope: BranchScope): Promise<void> {
  for (const { entity, id, message } of await listProductCatalogSyncConflicts(scope)) {
    const product = entity === 'product' ? await products.get(scope, id) : undefined;
    // Refused for its barcode, or under the code that it had until now, it would get one number after another.
    if (!product?.sku || message !== takenCodeText('sku', normalizeProductCode(product.sku))) continue;
    const { sku } = product;
    // A new product's is made of its name as it was typed, one that was missing of the whole name.
    const made = [product.name, wholeName(product)]
      .map((name) => plainSku({ ...product, name }))
      .find((plain) => sku.startsWith(startOfSku(plain)));
    if (!made) continue;
    await updateProduct(scope, id, { sku: await freeSku(scope, made) });
  }
}

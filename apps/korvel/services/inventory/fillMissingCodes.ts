import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findCodeOwners } from '@/apps/korvel/offline/catalog/catalogSearch';
import { generateInternalBarcode, plainSku } from '@/apps/korvel/offline/catalog/productCodes';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { freeSku, updateProduct, updateVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';

const TRIES = 100;

async function freeBarcode(scope: BranchScope, sku: string, together: Together): Promise<string> {
  for (let number = 1; number <= TRIES; number += 1) {
    const code = generateInternalBarcode(number === 1 ? sku : `${sku}-${number}`);
    const owners = await findCodeOwners(scope, 'barcode', [code], together);
    if (owners.size === 0) return code;
  }
  throw new Error('Could not generate a unique barcode. Please scan or enter one.');
}

/** A size without codes shows its product's: what it has itself, only its own record tells. */
const ownCodes = async (item: InventoryRow, together: Together) =>
  item.variantId
    ? variants.get(item, item.variantId, together)
    : products.get(item, item.productId, together);

/** Gives goods that lack a SKU or a barcode one of their own, so that a label can be printed. Answers how many did. */
export async function fillMissingCodes(
  { businessId, branchId }: BranchScope,
  ids: readonly string[],
): Promise<number> {
  const scope = { businessId, branchId };
  const { userId: updatedBy } = await requireRight('products.edit');
  return writeTogether(async (together) => {
    let filled = 0;
    for (const item of await inventoryRepository.getMany(scope, ids, together)) {
      const own = await ownCodes(item, together);
      if (!own || (own.sku?.trim() && own.barcode?.trim())) continue;
      const sku = own.sku?.trim() || (await freeSku(scope, plainSku(item), together));
      const barcode = own.barcode?.trim() || (await freeBarcode(scope, sku, together));
      const codes = { sku, barcode, updatedBy };
      if (item.variantId) await updateVariant(scope, item.variantId, codes, together);
      else await updateProduct(scope, item.productId, codes, together);
      filled += 1;
    }
    return filled;
  });
}

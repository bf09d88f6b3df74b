import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { productService, variantService } from '@/apps/korvel/services/catalog/productService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

export type ItemOfList = Pick<InventoryRow, 'businessId' | 'branchId' | 'productId' | 'variantId'>;

interface QuickEdit {
  name?: string;
  sellingPrice?: number;
  costPrice?: number;
  barcode?: string;
}

/** Changes one thing of a product, or of the size that stands in the list. */
export const editItem = (item: ItemOfList, patch: QuickEdit): Promise<unknown> =>
  item.variantId
    ? variantService.update(item, item.variantId, patch)
    : productService.update(item, item.productId, patch);

/** Sizes are filed where their product is. */
export const fileItem = ({ productId, ...scope }: ItemOfList, categoryId: string): Promise<unknown> =>
  productService.update(scope, productId, { categoryId });

/** A scanner reads what is printed: letters come from a SKU that was typed into the wrong field. */
export async function saveBarcode(item: ItemOfList, typed: string): Promise<void> {
  const barcode = typed.trim() || undefined;
  if (barcode && !/^\d+$/.test(barcode)) {
    throw new UserActionError('Barcode must contain numbers only.');
  }
  await editItem(item, { barcode });
}

/** Takes a product off the shelf, or the one size; its codes and its past stay. */
export const archiveItem = ({ variantId, productId, ...scope }: ItemOfList): Promise<unknown> =>
  variantId ? variantService.archive(scope, variantId) : productService.archive(scope, productId);

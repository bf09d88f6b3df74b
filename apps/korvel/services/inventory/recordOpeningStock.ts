import { writtenExpiry } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { recordStock, type StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { newUuid } from '@/platform/values/newUuid';

/** Records what there is of goods that are new in the app, as the batch that it is. */
export async function recordOpeningStock(
  { businessId, branchId, productId, variantId }: BranchScope & StockItem,
  { quantity, expiryDate = '' }: { quantity: number; expiryDate?: string },
  together: Together,
): Promise<void> {
  const { userId: createdBy } = await requireRight('products.create');
  const details = {
    expiryDate: writtenExpiry(expiryDate),
    source: 'opening' as const,
    receivedAt: new Date().toISOString(),
  };
  const movement = {
    businessId,
    branchId,
    productId,
    variantId,
    type: 'initial_stock',
    quantityDelta: quantity,
    lots: details.expiryDate ? [{ lotId: newUuid(), quantityDelta: quantity, details }] : undefined,
    // None is a number, too: it is not the same as goods that nobody has counted.
    ...(quantity === 0 && { counted: 0, countedAt: details.receivedAt }),
    reason: 'Opening stock',
    sourceId: `opening:${variantId || productId}`,
    createdBy,
  } as const;
  await recordStock([movement], together);
}

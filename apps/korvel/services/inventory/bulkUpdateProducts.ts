import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { isCounted } from '@/apps/korvel/offline/inventory/countedGoods';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { isStockKnown, roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { MovementInput } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type InventoryCatalogItemEdit,
  updateInventoryCatalogItemsBatch,
} from '@/apps/korvel/services/catalog/catalogBatches';
import { followPriceChanges } from '@/apps/korvel/services/catalog/followPriceChange';
import { updateProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError, WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { stockInNewUnit } from './changedUnit';
import { type AlertSetting, moveByHand, storeLowStockAlerts } from './stockCommands';

/** The fields that become the same for many items; whatever is missing stays as it is with each. */
export interface BulkChange {
  /** First set, then added to. */
  setQuantity?: number;
  addQuantity?: number;
  sellingPrice?: number;
  costPrice?: number;
  unit?: string;
  categoryId?: string;
  alert?: AlertSetting;
  /** The items were chosen on the menu. */
  isMenu?: boolean;
}

function reasonOf({ setQuantity, addQuantity, isMenu }: BulkChange): string {
  if (isMenu) return setQuantity === undefined ? 'Menu bulk add stock' : 'Menu bulk stock count';
  if (setQuantity === undefined) return 'Bulk inventory setup add stock';
  return addQuantity ? 'Bulk inventory set and add' : 'Bulk inventory setup count';
}

/** Changes many items at once, or none of them. Answers how many there were. */
export async function bulkUpdateProducts(
  { businessId, branchId }: BranchScope,
  ids: readonly string[],
  change: BulkChange,
): Promise<number> {
  const scope = { businessId, branchId };
  const { setQuantity, addQuantity = 0, sellingPrice, costPrice, unit, categoryId, alert } = change;
  const amounts = [setQuantity, addQuantity, sellingPrice, costPrice, alert?.value];
  const isTooHigh = alert?.mode === 'percentage' && alert.value > 100;
  if (isTooHigh || amounts.some((amount) => amount !== undefined && !(amount >= 0))) {
    throw new UserActionError(
      'Quantities and prices cannot be negative, and low-stock percentages must be from 0 to 100.',
    );
  }
  const { userId } = await requireRight('products.edit');
  let count = 0;
  await moveByHand(async (together) => {
    const items = await inventoryRepository.briefItems(scope, ids, together);
    count = items.length;
    const ofUnit = unit?.trim() ? new Set(items.map(({ productId }) => productId)) : [];
    for (const product of await products.getMany(scope, [...ofUnit], together)) {
      const { movements, patch } = await stockInNewUnit(
        product,
        { unit: unit?.trim() },
        setQuantity,
        together,
        new Set(items.map(({ id }) => id)),
      ).catch((error: unknown) => {
        // Here the count has another field than in the product's own form.
        const isMissing = error instanceof WrongFields && setQuantity === undefined;
        throw isMissing ? new WrongFields<BulkChange>({ setQuantity: error.message }) : error;
      });
      await updateProduct(scope, product.id, { ...patch, updatedBy: userId }, together);
      await recordStock(
        movements.map((movement) => ({ ...movement, createdBy: userId })),
        together,
      );
    }
    const edits = items.map(
      ({ productId, variantId }): InventoryCatalogItemEdit => ({
        ...scope,
        productId,
        variantId,
        sellingPrice,
        costPrice,
        unit,
        categoryId,
        updatedBy: userId,
      }),
    );
    if ([sellingPrice, costPrice, unit, categoryId].some((value) => value !== undefined)) {
      await updateInventoryCatalogItemsBatch(edits, together);
    }
    if (alert)
      await storeLowStockAlerts(
        items.map(({ id }) => ({ ...scope, id, ...alert })),
        together,
      );
    if (setQuantity === undefined && addQuantity === 0) return [];
    // A dish that is made when it is ordered takes its ingredients: a number of its own would never go down.
    const stocked = items.filter(isCounted);
    if (change.isMenu && stocked.length === 0) {
      throw new UserActionError(
        'None of these has stock of its own. Open a dish and choose “Direct stock item” first.',
      );
    }
    const countedAt = new Date().toISOString();
    // By now the levels are in the new unit.
    const levels = await levelsOf(scope, stocked, together);
    return levels.flatMap((level): MovementInput[] => {
      const { productId, variantId, quantity: currentStock } = level;
      const quantityDelta = roundQuantity((setQuantity ?? currentStock) + addQuantity - currentStock);
      if (quantityDelta === 0 && (setQuantity === undefined || isStockKnown(level))) return [];
      const type = setQuantity === undefined ? 'purchase' : 'stock_count';
      const count = setQuantity !== undefined && { counted: setQuantity + addQuantity, countedAt };
      return [{ ...scope, productId, variantId, type, quantityDelta, reason: reasonOf(change), ...count }];
    });
  });
  if (sellingPrice !== undefined || costPrice !== undefined) {
    followPriceChanges(scope, [{ sellingPrice, costPrice }]);
  }
  return count;
}

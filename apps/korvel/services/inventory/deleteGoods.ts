import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { menuItems } from '@/apps/korvel/offline/editions/editionRecords';
import { stockAlerts } from '@/apps/korvel/offline/inventory/stockAlerts';
import { type StockItem, stockLevels, stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { removeWaiting } from '@/apps/korvel/offline/store/waitingRows';
import {
  type DeletedCatalog,
  permanentlyDeleteBranchCatalog,
  permanentlyDeleteCatalogItems,
} from '@/apps/korvel/services/catalog/catalogDeletes';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { verifyInventoryResetPin } from '@/apps/korvel/services/settings/inventoryResetPinService';
import { askCloudForGoodsReset, requireOwnerPin } from '@/apps/korvel/services/settings/resetPins';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

const ITEMS_OF_A_STEP = 200;

/** The stock of goods that no longer exist; the cloud drops its own with the goods. */
async function forgetStock(
  { businessId, branchId }: BranchScope,
  items: readonly string[],
  together: Together,
): Promise<void> {
  const scope = { businessId, branchId };
  for (const slice of inSlices(items, 400)) {
    const query = { where: `item IN (${placeholders(slice.length)})`, params: slice };
    const moved = await stockMovements.select<{ id: string }>('id', scope, query, together);
    const ids = moved.map(({ id }) => id);
    await stockMovements.sync.deleteRows(businessId, ids, together);
    await removeWaiting(
      stockMovements.name,
      ids.map((id) => ({ businessId, id })),
      together,
    );
    const levels = await stockLevels.select<{ id: string }>('id', scope, query, together);
    await stockLevels.remove(
      scope,
      levels.map(({ id }) => id),
      together,
    );
    await stockAlerts.remove(scope, slice, together);
  }
}

/** For good: a product takes its sizes with it. Each step is stored whole or not at all. */
export async function deleteGoods(
  scope: BranchScope,
  items: readonly StockItem[],
  onProgress?: (done: number) => void,
): Promise<{ products: number; variants: number }> {
  const { userId } = await requireRight('products.archive');
  await requireRight('inventory.adjust');
  const { businessId, branchId } = scope;
  const total = { products: 0, variants: 0 };
  let done = 0;
  for (const slice of inSlices(items, ITEMS_OF_A_STEP)) {
    const productIds = slice.flatMap(({ productId, variantId }) => (variantId ? [] : [productId]));
    const variantIds = slice.flatMap(({ variantId }) => variantId ?? []);
    const deleted = await writeTogether(async (together) => {
      const sizes = await variants.select<{ id: string }>(
        'id',
        { businessId, branchId },
        { where: `product_id IN (${placeholders(productIds.length)})`, params: productIds },
        together,
      );
      const counts = await permanentlyDeleteCatalogItems(
        { businessId, branchId, productIds, variantIds, deletedBy: userId },
        together,
      );
      await forgetStock(scope, [...productIds, ...variantIds, ...sizes.map(({ id }) => id)], together);
      // Their recipes stay: what was sold names its own.
      await menuItems.remove({ businessId }, productIds, together);
      return counts;
    });
    total.products += deleted.deletedProducts;
    total.variants += deleted.deletedVariants;
    done += slice.length;
    onProgress?.(done);
  }
  return total;
}

/**
 * Empties a branch, for whoever begins anew: all of its goods and their stock, or nothing. The Reset PIN is this device's own; that of
 * the branch, where it has one, is also the cloud's to check.
 */
export async function resetInventory(
  scope: BranchScope,
  { resetPin, ownerPin = '' }: { resetPin: string; ownerPin?: string },
): Promise<DeletedCatalog> {
  await requireRight('products.archive');
  await requireRight('inventory.adjust');
  const { authorized, notSet } = await verifyInventoryResetPin(resetPin);
  if (notSet) throw new UserActionError('Set an Inventory Reset PIN in Settings > Security first.');
  if (!authorized) throw new UserActionError('Incorrect inventory reset PIN.');
  await requireOwnerPin(scope, ownerPin);
  await askCloudForGoodsReset(scope);
  return writeTogether(async (together) => {
    const items = await stockLevels.select<{ item: string }>('item', scope, {}, together);
    const alerts = await stockAlerts.select<{ id: string }>('id', scope, {}, together);
    const deleted = await permanentlyDeleteBranchCatalog(scope, together);
    const gone = new Set([...items.map(({ item }) => item), ...alerts.map(({ id }) => id)]);
    await forgetStock(scope, [...gone], together);
    await menuItems.remove(scope, deleted.productIds, together);
    return deleted;
  });
}

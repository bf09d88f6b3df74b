import { findItems } from '@/apps/korvel/offline/catalog/catalogItemRecords';
import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { menuItems } from '@/apps/korvel/offline/editions/editionRecords';
import { csvImports } from '@/apps/korvel/offline/inventory/csvImportRecords';
import { stockAlerts } from '@/apps/korvel/offline/inventory/stockAlertRecords';
import { type StockItem, stockLevels, stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { inventoryTransfers } from '@/apps/korvel/offline/inventory/transfers/transferRecords';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { asOnPaper } from '@/apps/korvel/offline/orders/quotations/issues';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { removeWaiting } from '@/apps/korvel/offline/store/waitingRows';
import {
  type DeletedCatalog,
  permanentlyDeleteBranchCatalog,
  permanentlyDeleteCatalogItems,
} from '@/apps/korvel/services/catalog/catalogDeletes';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { verifyInventoryResetPin } from '@/apps/korvel/services/settings/inventoryResetPinService';
import { askCloudForGoodsReset, requireOwnerPin } from '@/apps/korvel/services/settings/resetPins';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { peekSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { findReceivingItem } from './transfers/transferGoods';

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

/** A list that was stopped begins anew: what it has saved may be gone. */
async function forgetImports(scope: BranchScope, together: Together): Promise<void> {
  const begun = await csvImports.select<{ id: string }>('id', scope, {}, together);
  await csvImports.remove(
    scope,
    begun.map(({ id }) => id),
    together,
  );
}

const MOST_NAMED = 5;
const namesOf = (all: readonly string[]) =>
  all.slice(0, MOST_NAMED).join(', ') + (all.length > MOST_NAMED ? ', …' : '');

/**
 * Refuses to delete goods that somebody was promised: they leave the stock later, and have to be there until
 * then.
 */
async function requireUnwanted(
  scope: BranchScope,
  items: readonly StockItem[],
  together: Together,
): Promise<void> {
  const goods = new Set(items.map(({ productId, variantId }) => variantId || productId));
  const waiting = await orders.find(
    scope,
    {
      where: `is_open = 1 AND coalesce(order_status, '') NOT IN ('rejected', 'cancelled') AND coalesce(open_until, '9') >= ?`,
      params: [philippineBusinessDate()],
    },
    together,
  );
  const wanted = new Set(
    // The lines include what the customer has in writing, while it is written anew: that may yet count again.
    waiting.flatMap((order) =>
      [order, ...(readOrder(order).paper?.revising ? [asOnPaper(order)] : [])].flatMap((each) =>
        readOrder(each).standing.flatMap(({ line, out, released }) => {
          const isStocked =
            (line.inventoryPolicy ?? 'direct') === 'direct' && !out && released < line.quantity;
          const isAmong = goods.has(line.productId) || goods.has(line.variantId ?? '');
          return isStocked && isAmong ? line.name : [];
        }),
      ),
    ),
  );
  if (wanted.size === 0) return;
  throw new UserActionError(
    fillText('Open quotations, jobs or orders still need: {names}. Archive these goods instead.', {
      names: namesOf([...wanted]),
    }),
  );
}

/** Refuses to delete goods, or all, that are on their way from here, or to here: they arrive, or come back, as these. */
async function requireNoneOnTheirWay(
  { businessId, branchId }: BranchScope,
  items: readonly StockItem[] | 'all',
  together?: Together,
): Promise<void> {
  const goods = items !== 'all' && new Set(items.map(({ productId, variantId }) => variantId || productId));
  const sent = await inventoryTransfers.find(
    { businessId },
    { where: "status = 'transfer_sent' AND (source = ? OR target = ?)", params: [branchId, branchId] },
    together,
  );
  const moving = new Set<string>();
  for (const { sourceBranchId, items: lines } of sent) {
    for (const line of lines) {
      const own: Partial<StockItem> | undefined =
        sourceBranchId === branchId
          ? { productId: line.sourceProductId, variantId: line.sourceVariantId }
          : await findReceivingItem({ businessId, branchId }, line, together);
      if ([own?.productId, own?.variantId].some((id) => id && (!goods || goods.has(id))))
        moving.add(line.name);
    }
  }
  if (moving.size === 0) return;
  throw new UserActionError(
    fillText('On their way to or from another branch: {names}. Let them arrive first, then delete them.', {
      names: namesOf([...moving]),
    }),
  );
}

/** A shop that quotes on paper answers for what it has sold for years: whoever looks into it finds the goods and their stock. */
async function requireUnsold(
  scope: BranchScope,
  items: readonly string[],
  together: Together,
): Promise<void> {
  for (const slice of inSlices(items, ITEMS_OF_A_STEP)) {
    const among = placeholders(slice.length);
    const sold = await stockMovements.select<{ item: string }>(
      'DISTINCT item',
      scope,
      { where: `item IN (${among}) AND type = 'sale'`, params: slice },
      together,
    );
    if (sold.length === 0) continue;
    const found = await findItems(
      {
        where: {
          sql: `branch_id = ? AND id IN (${placeholders(sold.length)})`,
          params: [scope.branchId, ...sold.map(({ item }) => item)],
        },
      },
      together,
    );
    throw new UserActionError(
      items.length === 1
        ? 'This item has transaction history. Archive it to preserve audit records.'
        : fillText('These have transaction history: {names}. Archive them to preserve audit records.', {
            names: namesOf(found.map(({ item }) => item.name)),
          }),
    );
  }
}

/** Answers whether the shop quotes on paper: there only owners delete goods for good. */
function requireOwnerOnPaper({ role }: Pick<KorvelSession, 'role'>): boolean {
  const trade = peekSelectedBusinessBranch()?.businessVertical;
  const isOnPaper = trade !== undefined && editionOf(trade).quotesOnPaper === true;
  if (isOnPaper && !isOwnerHere(role)) {
    throw new UserActionError('Only the owner can permanently delete catalogue items.');
  }
  return isOnPaper;
}

/** Deletes goods for good, all of them or none: a product takes its sizes with it. */
export async function deleteGoods(
  { businessId, branchId }: BranchScope,
  items: readonly StockItem[],
  onProgress?: (done: number) => void,
): Promise<{ products: number; variants: number }> {
  const session = await requireRight('products.archive');
  await requireRight('inventory.adjust');
  const isOnPaper = requireOwnerOnPaper(session);
  const scope = { businessId, branchId };
  const productIds = items.flatMap(({ productId, variantId }) => (variantId ? [] : [productId]));
  const variantIds = items.flatMap(({ variantId }) => variantId ?? []);
  return writeTogether(async (together) => {
    await requireUnwanted(scope, items, together);
    await requireNoneOnTheirWay(scope, items, together);
    const sizes: string[] = [];
    for (const slice of inSlices(productIds, ITEMS_OF_A_STEP)) {
      const query = { where: `product_id IN (${placeholders(slice.length)})`, params: slice };
      const found = await variants.select<{ id: string }>('id', scope, query, together);
      sizes.push(...found.map(({ id }) => id));
    }
    if (isOnPaper) await requireUnsold(scope, [...productIds, ...variantIds, ...sizes], together);
    const deleted = await permanentlyDeleteCatalogItems(
      { ...scope, productIds, variantIds, deletedBy: session.userId },
      together,
    );
    // Their recipes stay: what was sold names its own.
    await menuItems.remove({ businessId }, productIds, together);
    await forgetImports(scope, together);
    let done = 0;
    for (const slice of inSlices([...productIds, ...variantIds, ...sizes], ITEMS_OF_A_STEP)) {
      await forgetStock(scope, slice, together);
      done = Math.min(items.length, done + slice.length);
      onProgress?.(done);
    }
    return { products: deleted.deletedProducts, variants: deleted.deletedVariants };
  });
}

/**
 * Empties a branch, for whoever begins anew: all of its goods and their stock, or nothing. The Reset PIN is this device's own; that of
 * the branch, where it has one, is also the cloud's to check.
 */
export async function resetInventory(
  scope: BranchScope,
  { resetPin, ownerPin = '' }: { resetPin: string; ownerPin?: string },
): Promise<DeletedCatalog> {
  requireOwnerOnPaper(await requireRight('products.archive'));
  await requireRight('inventory.adjust');
  const { authorized, notSet } = await verifyInventoryResetPin(resetPin);
  if (notSet) throw new UserActionError('Set an Inventory Reset PIN in Settings > Security first.');
  if (!authorized) throw new UserActionError('Incorrect inventory reset PIN.');
  await requireOwnerPin(scope, ownerPin);
  await requireNoneOnTheirWay(scope, 'all');
  await askCloudForGoodsReset(scope);
  return writeTogether(async (together) => {
    const items = await stockLevels.select<{ item: string }>('item', scope, {}, together);
    const alerts = await stockAlerts.select<{ id: string }>('id', scope, {}, together);
    const deleted = await permanentlyDeleteBranchCatalog(scope, together);
    const gone = new Set([...items.map(({ item }) => item), ...alerts.map(({ id }) => id)]);
    await forgetStock(scope, [...gone], together);
    await forgetImports(scope, together);
    await menuItems.remove(scope, deleted.productIds, together);
    return deleted;
  });
}

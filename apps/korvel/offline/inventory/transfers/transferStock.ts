import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { inventoryKey } from '@/apps/korvel/offline/inventory/stockLedger';
import type { LotChange, MovementInput } from '@/apps/korvel/offline/inventory/types';
import { returnedOf } from './transferStatus';
import type { InventoryTransfer, ReturnedGoods, TransferLot } from './types';

// The cloud works out the same from the same record (`korvel.stock_of_transfer`): a device only shows it sooner.

interface Moved {
  branchId: string;
  productId: string;
  variantId?: string;
  quantity: number;
  meters: number;
  lots: readonly TransferLot[];
  /** The batches are new to the branch. */
  opens?: boolean;
  unitCost?: number;
  /** The branch's unit at that time: by now it may count in another. */
  unit?: string;
}

/** Answers how much a transfer has taken out of the stock of one branch and put into that of the other. */
export function stockOfTransfer(transfer: InventoryTransfer): Moved[] {
  const { sourceBranchId, targetBranchId, dispatchedAt, cancelledAt, receivedAt, received } = transfer;
  const hasLeft = dispatchedAt !== undefined && (!cancelledAt || receivedAt !== undefined);
  const moved: Moved[] = [];
  for (const line of transfer.items) {
    const { id, sourceProductId, sourceVariantId: variantId, sentQuantity, lots = [] } = line;
    const source = sourceProductId && {
      branchId: sourceBranchId,
      productId: sourceProductId,
      variantId,
      unit: line.unit,
    };
    const movedOf = (goods: ReturnedGoods, factor: number) => ({
      quantity: factor * goods.quantity,
      meters: Math.sign(factor) * goods.quantity * (line.metersPerUnit ?? 0),
      lots: (goods.lots ?? []).map((lot) => ({ ...lot, quantity: factor * lot.quantity })),
    });
    if (source && hasLeft) moved.push({ ...source, ...movedOf({ quantity: sentQuantity, lots }, -1) });
    const got = receivedAt ? received?.[id] : undefined;
    if (!got) continue;
    const back = returnedOf(transfer, line);
    if (targetBranchId) {
      const { productId, units = 1, unit = line.unit } = got;
      const target = { branchId: targetBranchId, productId, variantId: got.variantId, unit };
      const unitCost = line.unitCost && roundQuantity(line.unitCost / units);
      moved.push({ ...target, ...movedOf(got, units), opens: true, unitCost });
      if (back) moved.push({ ...target, ...movedOf(back, -units) });
    }
    if (source && back) {
      // A batch with the line's id was made for the transfer, from its expiry date: the sender has no such batch.
      const own = back.lots?.filter(({ lotId }) => lotId !== id);
      moved.push({ ...source, ...movedOf({ ...back, lots: own }, 1) });
    }
  }
  return moved;
}

const lotsBetween = (before: readonly Moved[], after: readonly Moved[], transfer: InventoryTransfer) => {
  const changes = new Map<string, LotChange>();
  const add = (moved: readonly Moved[], factor: 1 | -1) => {
    for (const { lots, opens } of moved) {
      for (const { lotId, quantity, ...said } of lots) {
        const known = changes.get(lotId);
        const { id: sourceId, receivedAt = '' } = transfer;
        const details = opens && { ...said, source: 'transfer' as const, sourceId, receivedAt };
        changes.set(lotId, {
          lotId,
          quantityDelta: roundQuantity((known?.quantityDelta ?? 0) + factor * quantity),
          ...((details || known?.details) && { details: details || known?.details }),
        });
      }
    }
  };
  add(before, -1);
  add(after, 1);
  return [...changes.values()].filter(({ quantityDelta }) => quantityDelta !== 0);
};

const sumOf = (moved: readonly Moved[], field: 'quantity' | 'meters') =>
  moved.reduce((sum, entry) => sum + entry[field], 0);

/**
 * Says in the item's history why its stock moved. Goods that go back would else read as if they had come
 * twice.
 */
function reasonOf(before: InventoryTransfer | undefined, after: InventoryTransfer, branchId: string): string {
  if (after.resolution === 'recall') return 'Transferred stock recalled';
  if (after.resolution === 'pull_out') return 'Expired stock pulled out and returned';
  if (before?.receivedAt) return 'Receiving branch corrected actual delivered quantity';
  return branchId === after.sourceBranchId
    ? `Transfer to ${after.targetBranchName}`
    : `Transfer from ${after.sourceBranchName}`;
}

/** What a change of a transfer does to the stock: a movement for each branch and item, named after its entry of the history. */
export function movementsBetween(
  before: InventoryTransfer | undefined,
  after: InventoryTransfer,
  eventId: string,
  createdBy: string,
): MovementInput[] {
  const keyOf = (moved: Moved) => `${moved.branchId} ${inventoryKey(moved)}`;
  const [former, latter] = [before ? stockOfTransfer(before) : [], stockOfTransfer(after)];
  const items = new Map([...former, ...latter].map((moved) => [keyOf(moved), moved]));
  return [...items].flatMap(([key, { branchId, productId, variantId, unit }]) => {
    const [was, is] = [former, latter].map((all) => all.filter((moved) => keyOf(moved) === key));
    const [earlier = [], later = []] = [was, is];
    const quantityDelta = roundQuantity(sumOf(later, 'quantity') - sumOf(earlier, 'quantity'));
    const meterDelta = roundQuantity(sumOf(later, 'meters') - sumOf(earlier, 'meters'));
    const lots = lotsBetween(earlier, later, after);
    if (quantityDelta === 0 && meterDelta === 0 && lots.length === 0) return [];
    const { unitCost } = (quantityDelta > 0 && later.find((moved) => moved.opens)) || {};
    return [
      {
        businessId: after.businessId,
        branchId,
        productId,
        variantId,
        type: quantityDelta < 0 ? ('transfer_out' as const) : ('transfer_in' as const),
        unit,
        quantityDelta,
        meterDelta,
        lots,
        ...(unitCost !== undefined && { unitCost }),
        reason: reasonOf(before, after, branchId),
        createdBy,
        sourceId: `transfer:${after.id}:${eventId}`,
      },
    ];
  });
}

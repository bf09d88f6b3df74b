import { levelsOf, type StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type {
  InventoryTransfer,
  InventoryTransferItem,
} from '@/apps/korvel/offline/inventory/transfers/records';
import { isPending, statusOf } from '@/apps/korvel/offline/inventory/transfers/transferStatus';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { typedExpiry } from '@/apps/korvel/services/inventory/typedExpiry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { actsFor, changeTransfer } from './changeTransfer';
import { available, lineOf, requirePrice, roundTransferQuantity, type TransferLine } from './createTransfer';
import {
  findStocked,
  firstOf,
  followNewPrices,
  lotsToSend,
  type Repriced,
  writePrice,
} from './transferGoods';

// What the branch does that sends the goods.

/** By the line's id. A line that is not named stays as it is. */
export type ByLine<Value> = Readonly<Record<string, Value>>;

const requireSender = (session: KorvelSession, { sourceBranchId }: InventoryTransfer) => {
  if (!actsFor(session, sourceBranchId)) throw new UserActionError('Only the sending branch can do this.');
};

const sourceOf = ({ businessId, sourceBranchId }: InventoryTransfer) => ({
  businessId,
  branchId: sourceBranchId,
});

/** The goods of a line in the sending branch: those that were asked for by the other's name for them, too. */
async function itemToSend(
  transfer: InventoryTransfer,
  line: InventoryTransferItem,
  together?: Together,
): Promise<StockItem | undefined> {
  if (line.sourceProductId) return { productId: line.sourceProductId, variantId: line.sourceVariantId };
  return findStocked(sourceOf(transfer), line, together);
}

async function stockToSend(transfer: InventoryTransfer, line: InventoryTransferItem, together?: Together) {
  const item = await itemToSend(transfer, line, together);
  if (!item) return undefined;
  const [level] = await levelsOf(sourceOf(transfer), [item], together);
  return level;
}

/** What the sending branch has of each line, by the line's id. */
export async function stockOfRequest(transfer: InventoryTransfer): Promise<Record<string, number>> {
  const found: Record<string, number> = {};
  for (const line of transfer.items) {
    found[line.id] = (await stockToSend(transfer, line))?.quantity ?? 0;
  }
  return found;
}

export const dispatchRequest = (id: string, quantities: ByLine<number>) =>
  changeTransfer(id, 'Requested products sent', async (transfer, session, together) => {
    requireSender(session, transfer);
    if (!isPending(statusOf(transfer))) {
      throw new UserActionError('Only a pending product request can be dispatched.');
    }
    const items: InventoryTransferItem[] = [];
    for (const line of transfer.items) {
      const quantity = roundTransferQuantity(quantities[line.id] ?? line.requestedQuantity);
      const level = await stockToSend(transfer, line, together);
      const stock = Math.max(0, level?.quantity ?? 0);
      if (!(quantity >= 0 && quantity <= stock + 1e-6)) {
        const { name, unit } = line;
        throw new UserActionError(
          fillText('{name} has only {stock} {unit} available to send.', { name, stock, unit }),
        );
      }
      const lots = level && quantity > 0 ? lotsToSend(level, quantity) : [];
      items.push({
        ...line,
        sentQuantity: quantity,
        unitCost: level?.cost?.unit,
        sourceProductId: level?.productId,
        sourceVariantId: level?.variantId,
        ...(lots.length > 0 && { lots }),
      });
    }
    if (items.every(({ sentQuantity }) => sentQuantity === 0)) {
      throw new UserActionError('Select at least one item and enter a quantity.');
    }
    return {
      transfer: { ...transfer, items, dispatchedAt: new Date().toISOString() },
      note: { type: 'transfer_sent', comment: 'Requested items dispatched' },
    };
  });

export const markProcessingOrder = (id: string, comment: string) =>
  changeTransfer(id, 'Product request taken up', (transfer, session) => {
    requireSender(session, transfer);
    if (!isPending(statusOf(transfer))) {
      throw new UserActionError('Only a pending request can be marked for processing.');
    }
    const resolutionComment = comment.trim() || 'Waiting for enough source stock';
    return {
      transfer: { ...transfer, processingAt: new Date().toISOString(), resolutionComment },
      note: { type: 'processing_order', comment: resolutionComment },
    };
  });

export const addItemsToRequest = (id: string, lines: readonly Pick<TransferLine, 'item' | 'quantity'>[]) =>
  changeTransfer(id, 'Products added to a request', async (transfer, session, together) => {
    requireSender(session, transfer);
    if (transfer.kind !== 'order_request' || !isPending(statusOf(transfer))) {
      throw new UserActionError('Items can be added only while a request is pending.');
    }
    const known = await Promise.all(transfer.items.map((line) => itemToSend(transfer, line, together)));
    const isKnown = ({ item }: Pick<TransferLine, 'item'>) =>
      known.some((own) => own?.productId === item.productId && own.variantId === item.variantId);
    const fresh = lines.filter((line) => line.quantity > 0 && !isKnown(line));
    if (fresh.length === 0) throw new UserActionError('Choose at least one new inventory item.');
    const levels = await levelsOf(
      sourceOf(transfer),
      fresh.map(({ item }) => item),
      together,
    );
    const added = fresh.map((line, index) => {
      const { name, unit } = line.item;
      const stock = levels[index]?.quantity ?? 0;
      if (line.quantity > stock + 1e-6) throw available(name, stock, unit);
      return { ...lineOf(line, transfer.sourceBranchId, transfer.targetBranchId), isAdded: true };
    });
    const comment =
      added.length === 1
        ? '1 new item added by sending branch'
        : fillText('{count} new items added by sending branch', { count: added.length });
    return {
      transfer: {
        ...transfer,
        items: [...transfer.items, ...added],
        processingAt: new Date().toISOString(),
      },
      note: { type: 'processing_order', comment },
    };
  });

export const cancelInTransit = (id: string, reason = '') =>
  changeTransfer(id, 'Transfer cancelled', (transfer, session) => {
    requireSender(session, transfer);
    if (statusOf(transfer) !== 'transfer_sent') {
      throw new UserActionError(
        'Only an in-transit transfer can be cancelled. Matched transfers are locked.',
      );
    }
    const resolutionComment = reason.trim() || 'Cancelled before receiving branch matched delivery';
    return {
      transfer: { ...transfer, cancelledAt: new Date().toISOString(), resolutionComment },
      note: { type: 'comment', comment: resolutionComment },
    };
  });

export interface InTransitEdit {
  quantities?: ByLine<number>;
  prices?: ByLine<number>;
  expiryDates?: ByLine<string>;
}

export async function editInTransit(
  id: string,
  { quantities = {}, prices = {}, expiryDates = {} }: InTransitEdit,
): Promise<InventoryTransfer> {
  const repriced: Repriced[] = [];
  const changed = await changeTransfer(
    id,
    'Transfer changed on its way',
    async (transfer, session, together) => {
      requireSender(session, transfer);
      if (statusOf(transfer) !== 'transfer_sent') {
        throw new UserActionError('Only an in-transit transfer can be edited.');
      }
      const items: InventoryTransferItem[] = [];
      for (const line of transfer.items) {
        const { name, unit, lots = [], sentQuantity } = line;
        const quantity = roundTransferQuantity(quantities[line.id] ?? sentQuantity);
        const more = roundTransferQuantity(quantity - sentQuantity);
        const level = await stockToSend(transfer, line, together);
        // The counters may have sold more than was left.
        const stock = Math.max(0, level?.quantity ?? 0);
        // Of a request, some goods may not have been sent at all.
        const isCount = quantity > 0 || quantity === sentQuantity;
        if (!isCount || more > stock + 1e-6) {
          throw new UserActionError(
            fillText('{name} has only {stock} {unit} available for an increase.', { name, stock, unit }),
          );
        }
        const sellingPrice = requirePrice(prices[line.id] ?? line.sellingPrice, name);
        if (level && Math.abs(sellingPrice - line.sellingPrice) >= 0.009) {
          repriced.push(await writePrice(sourceOf(transfer), level, sellingPrice, session.userId, together));
        }
        items.push({
          ...line,
          sentQuantity: quantity,
          ...(transfer.kind !== 'order_request' && { requestedQuantity: quantity }),
          sellingPrice,
          expiryDate:
            line.id in expiryDates ? typedExpiry(expiryDates[line.id]) || undefined : line.expiryDate,
          lots: level && more > 0 ? mergeLots(lots, lotsToSend(level, more)) : firstOf(lots, quantity),
        });
      }
      return {
        transfer: { ...transfer, items },
        note: { type: 'comment', comment: 'Sender edited quantities or pricing while in transit' },
      };
    },
  );
  followNewPrices(repriced);
  return changed;
}

type Lots = NonNullable<InventoryTransferItem['lots']>;

function mergeLots(own: Lots, added: Lots): Lots {
  const known = new Map(own.map((lot) => [lot.lotId, lot]));
  for (const lot of added) {
    const quantity = roundTransferQuantity((known.get(lot.lotId)?.quantity ?? 0) + lot.quantity);
    known.set(lot.lotId, { ...lot, quantity });
  }
  return [...known.values()];
}

import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { nextPiece, stockUnitsOf, sumOf, TOLERANCE } from '@/apps/korvel/offline/purchasing/pieces';
import { piecesOf, remainingPurchaseQuantity } from '@/apps/korvel/offline/purchasing/purchaseOrderState';
import type {
  CustomerAllocation,
  PurchaseOrder,
  PurchaseOrderItem,
  Reservation,
} from '@/apps/korvel/offline/purchasing/types';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { changePurchaseOrder, type KnownPurchase, type PurchaseAdditions } from './changePurchaseOrder';
import { countedNow, inStockUnit } from './countedNow';
import { LABEL_COLOR } from './purchaseLines';
import { requireCost, requireReceivable, takeIn, takeOut } from './receivePurchase';

interface AllocationRef {
  purchaseOrderId: string;
  itemId: string;
  allocationId: string;
}

function findAllocation(
  { items }: PurchaseOrder,
  { itemId, allocationId }: Omit<AllocationRef, 'purchaseOrderId'>,
): { item: PurchaseOrderItem; allocation: CustomerAllocation } {
  const item = items.find(({ id }) => id === itemId);
  const allocation = item?.customerAllocations?.find(({ id }) => id === allocationId);
  if (!item || !allocation) throw new UserActionError('This customer allocation is no longer available.');
  return { item, allocation };
}

const changeAllocation = (
  ref: AllocationRef,
  action: string,
  plan: (
    found: { item: PurchaseOrderItem; allocation: CustomerAllocation },
    known: KnownPurchase,
  ) => PurchaseAdditions | Promise<PurchaseAdditions>,
): Promise<PurchaseOrder> =>
  changePurchaseOrder(ref.purchaseOrderId, {
    action,
    plan: (known) => plan(findAllocation(known.order, ref), known),
  });

export interface AllocateCustomerInput extends Omit<Reservation, 'lineId' | 'labelColor'> {
  purchaseOrderId: string;
  itemId: string;
  labelColor?: string;
}

/** Sets a part of a line aside, with what is here of it and belongs to nobody. */
export const allocateCustomer = ({
  purchaseOrderId,
  itemId,
  labelColor = LABEL_COLOR,
  ...wanted
}: AllocateCustomerInput): Promise<PurchaseOrder> =>
  changePurchaseOrder(purchaseOrderId, {
    action: 'customer_allocated',
    plan({ order, stored }) {
      const customerName = wanted.customerName.trim();
      const { quantity } = wanted;
      if (!customerName) throw new UserActionError('Choose or enter a customer.');
      if (!(Number.isFinite(quantity) && quantity > 0)) {
        throw new UserActionError('Allocated quantity must be greater than zero.');
      }
      if (order.status === 'cancelled') {
        throw new UserActionError(
          'A cancelled purchase order cannot accept a customer allocation until it is reused.',
        );
      }
      const item = order.items.find(({ id }) => id === itemId);
      if (!item) throw new UserActionError('This customer allocation is no longer available.');
      const { orderedQty, unit, customerAllocations = [] } = item;
      const unallocated = Math.max(
        0,
        sumOf([orderedQty, ...customerAllocations.map((one) => -one.quantity)]),
      );
      if (quantity > unallocated + TOLERANCE) {
        throw new UserActionError(
          fillText('Only {unallocated} {unit} remain unallocated.', { unallocated, unit }),
        );
      }
      const id = newUuid();
      let left = quantity;
      const claims = piecesOf(stored)(itemId)
        .filter(({ owner }) => !owner)
        .flatMap(({ from, to }) => {
          const end = Math.min(to, roundQuantity(from + left));
          left = roundQuantity(left - Math.max(0, end - from));
          return end > from
            ? [{ lineId: itemId, from, to: end, reservationId: id, isClaim: true as const }]
            : [];
        });
      const event = { set: {}, event: 'allocated' as const, of: [id], quantity, note: customerName };
      return {
        reservations: [{ ...wanted, id, lineId: itemId, customerName, labelColor }],
        arrivals: claims,
        changes: [event],
      };
    },
  });

/** Goods that came for one customer. `quantity`: all that has come for them by now. */
export const receiveCustomerAllocation = ({
  quantity: total,
  ...ref
}: AllocationRef & { quantity: number }): Promise<PurchaseOrder> =>
  changeAllocation(ref, 'allocation_received', async ({ item: ordered, allocation }, known) => {
    requireReceivable(known.order);
    const countOf = await countedNow(known.order, [ordered], known.together);
    const item = inStockUnit(ordered, countOf(ordered));
    const { customerName, quantity: wanted, receivedQuantity, meters } = allocation;
    if (!(Number.isFinite(total) && total >= receivedQuantity && total <= wanted + TOLERANCE)) {
      throw new UserActionError(
        fillText('Enter a received quantity from {received} to {wanted}.', {
          received: receivedQuantity,
          wanted,
        }),
      );
    }
    const quantity = sumOf([total, -receivedQuantity]);
    if (quantity <= TOLERANCE) return {};
    const { unit } = item;
    const remaining = remainingPurchaseQuantity(item);
    if (quantity > remaining + TOLERANCE) {
      throw new UserActionError(fillText('Only {remaining} {unit} remain to receive.', { remaining, unit }));
    }
    requireCost(item);
    const from = nextPiece(item.id, known.stored.arrivals);
    const pieces = { from, to: roundQuantity(from + quantity) };
    const came = meters ? { meters: roundQuantity((meters * quantity) / wanted) } : {};
    const reason = `PO allocation delivery: ${known.order.poNumber} · ${customerName}`;
    const receiptId = newUuid();
    await takeIn(known, receiptId, [{ item, pieces, reason, ...came }]);
    const about = {
      lineId: item.id,
      reservationId: allocation.id,
      each: stockUnitsOf(item),
      receiptId,
      ...(item.stockUnit && { stockUnit: item.stockUnit }),
    };
    return {
      arrivals: [{ ...pieces, ...came, ...about }],
      changes: [
        {
          id: receiptId,
          set: {},
          of: [allocation.id],
          event: 'allocation_received',
          quantity,
          note: customerName,
        },
      ],
    };
  });

/** Notes that a customer has what came for them, or a part of it. Their own order or sale takes it out of the stock. */
export const releaseCustomerAllocation = ({
  quantity,
  ...ref
}: AllocationRef & { quantity: number }): Promise<PurchaseOrder> =>
  changeAllocation(ref, 'allocation_delivered', ({ item, allocation }) => {
    if (!(Number.isFinite(quantity) && quantity > 0)) {
      throw new UserActionError('Delivered quantity must be greater than zero.');
    }
    const { id, customerName, receivedQuantity, releasedQuantity = 0 } = allocation;
    const deliverable = Math.max(0, sumOf([receivedQuantity, -releasedQuantity]));
    if (quantity > deliverable + TOLERANCE) {
      throw new UserActionError(
        fillText('Only {deliverable} received {unit} can be delivered to {customer}.', {
          deliverable,
          unit: item.unit,
          customer: customerName,
        }),
      );
    }
    return {
      handovers: [{ reservationId: id, quantity }],
      changes: [{ set: {}, of: [id], event: 'allocation_delivered', quantity }],
    };
  });

/** All deliveries of the allocation at once. */
export const undoCustomerAllocationDelivery = (ref: AllocationRef): Promise<PurchaseOrder> =>
  changeAllocation(ref, 'allocation_delivery_undone', ({ allocation }, { stored }) => {
    const { id, customerName, releasedQuantity = 0 } = allocation;
    if (releasedQuantity <= 0) return {};
    const delivered = stored.handovers.filter(({ reservationId }) => reservationId === id);
    return {
      changes: [
        { of: delivered.map((handover) => handover.id), set: { undone: true } },
        { of: [id], set: {}, event: 'allocation_delivery_undone', note: customerName },
      ],
    };
  });

export const undoCustomerAllocationReceipt = (ref: AllocationRef): Promise<PurchaseOrder> =>
  changeAllocation(ref, 'allocation_receipt_undone', async ({ item, allocation }, known) => {
    const { id, customerName, receivedQuantity, releasedQuantity = 0 } = allocation;
    if (releasedQuantity > 0) {
      throw new UserActionError('Undo delivery first before undoing receipt.');
    }
    if (receivedQuantity <= 0) return {};
    const gone = piecesOf(known.stored)(item.id).filter(({ owner }) => owner === id);
    const reason = `Undo PO allocation receipt: ${known.order.poNumber} · ${customerName}`;
    await takeOut(known, item, gone, reason);
    return {
      arrivals: gone.map(({ from, to, receipts }) => ({
        lineId: item.id,
        from,
        to,
        receipts,
        isUndone: true as const,
      })),
      changes: [
        {
          of: [id],
          set: {},
          event: 'allocation_receipt_undone' as const,
          quantity: receivedQuantity,
          note: customerName,
        },
      ],
    };
  });

/** Sets nothing aside for them any more: it was promised by mistake, or they want it no more. What came of it is the store's. */
export const removeCustomerAllocation = (ref: AllocationRef): Promise<PurchaseOrder> =>
  changeAllocation(ref, 'allocation_removed', ({ allocation }) => {
    const { id, customerName, quantity, releasedQuantity = 0 } = allocation;
    if (releasedQuantity > 0) {
      throw new UserActionError('The customer has some of it already. Undo the delivery first.');
    }
    return {
      changes: [
        { of: [id], set: { removed: true } },
        { set: {}, event: 'allocation_removed', quantity, note: customerName },
      ],
    };
  });

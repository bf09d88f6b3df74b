import type {
  CustomerAllocation,
  PurchaseOrder,
  PurchaseOrderItem,
} from '@/apps/korvel/offline/purchasing/types';

/** Who signs an order. */
export interface PurchaseOrderSignatories {
  operator?: string;
  preparedBy?: string;
  approvedBy?: string;
  customer?: string;
}

const isReserved = ({ status }: CustomerAllocation): boolean => status !== 'cancelled';

const sameGoods = (line: PurchaseOrderItem) =>
  [
    line.productId || line.productName.toLowerCase(),
    line.variantId,
    line.unit,
    line.unitCost,
    line.productColor,
    line.itemCode,
    line.lengthPerUnitM,
    line.weightPerUnitKg,
    // A gauge, or an edge that one customer wants hemmed: said of all sheets, the supplier makes them all so.
    line.remarks?.trim(),
  ]
    .map((part) => part ?? '')
    .join('|');

const sumOf = (a: number | undefined, b: number | undefined) =>
  a === undefined && b === undefined ? undefined : (a ?? 0) + (b ?? 0);

function mergedAllocations(all: readonly CustomerAllocation[]): CustomerAllocation[] {
  const merged = new Map<string, CustomerAllocation>();
  for (const allocation of all.filter(isReserved)) {
    const { customerId, customerName, orderId, labelColor } = allocation;
    const key = JSON.stringify([customerId || customerName, orderId, labelColor]);
    const known = merged.get(key);
    merged.set(
      key,
      known
        ? {
            ...known,
            quantity: known.quantity + allocation.quantity,
            meters: sumOf(known.meters, allocation.meters),
            receivedQuantity: known.receivedQuantity + allocation.receivedQuantity,
            receivedMeters: sumOf(known.receivedMeters, allocation.receivedMeters),
            releasedQuantity: sumOf(known.releasedQuantity, allocation.releasedQuantity),
          }
        : allocation,
    );
  }
  return [...merged.values()];
}

function withLine(kept: PurchaseOrderItem, line: PurchaseOrderItem): PurchaseOrderItem {
  return {
    ...kept,
    orderedQty: kept.orderedQty + line.orderedQty,
    receivedQty: (kept.receivedQty ?? 0) + (line.receivedQty ?? 0),
    orderedMeters: sumOf(kept.orderedMeters, line.orderedMeters),
    receivedMeters: sumOf(kept.receivedMeters, line.receivedMeters),
    customerAllocations: mergedAllocations([
      ...(kept.customerAllocations ?? []),
      ...(line.customerAllocations ?? []),
    ]),
  };
}

/** One line for each kind of goods, under the id of the first that named them. */
export function consolidatePurchaseOrderItems(items: readonly PurchaseOrderItem[]): PurchaseOrderItem[] {
  const lines = new Map<string, PurchaseOrderItem>();
  for (const line of items) {
    const key = sameGoods(line);
    const kept = lines.get(key);
    lines.set(key, kept ? withLine(kept, line) : line);
  }
  return [...lines.values()];
}

/** Part of a line: what a customer gets, or what stays in the store. */
export interface LineShare {
  quantity: number;
  allocation?: CustomerAllocation;
}

/** Answers for whom the pieces of a line are. Together they are all that was ordered. */
export function sharesOf({ orderedQty, customerAllocations = [] }: PurchaseOrderItem): LineShare[] {
  const shares = customerAllocations
    .filter(isReserved)
    .map((allocation) => ({ quantity: allocation.quantity, allocation }));
  const rest = orderedQty - shares.reduce((sum, { quantity }) => sum + quantity, 0);
  return shares.length === 0 || rest > 0.000001 ? [...shares, { quantity: rest }] : shares;
}

/** The customers who get something of an order: each once, in the colour that stands first. */
export function purchaseOrderClients({ items }: Pick<PurchaseOrder, 'items'>): CustomerAllocation[] {
  const clients = new Map<string, CustomerAllocation>();
  for (const allocation of items.flatMap(({ customerAllocations = [] }) => customerAllocations)) {
    if (isReserved(allocation) && !clients.has(allocation.customerName)) {
      clients.set(allocation.customerName, allocation);
    }
  }
  return [...clients.values()];
}

import { namedUuid } from '@/platform/values/namedUuid';
import { stockUnitsOf } from './pieces';
import { supplierIdOf } from './supplierRecords';
import type {
  CustomerAllocation,
  PurchaseChange,
  PurchaseFields,
  PurchaseLine,
  PurchaseOrder,
  PurchaseOrderItem,
  StoredPurchaseOrder,
} from './types';

// Orders were whole records, of which the newest won. Every device turns those that it has into lists, under ids that follow from
// the old ones, so that all devices make the same of them. What had arrived has moved its stock already.

const HEADER = [
  ...[
    'supplierName',
    'supplierAddress',
    'supplierPhone',
    'supplierEmail',
    'deliverToName',
    'deliverToAddress',
  ],
  ...[
    'deliverToPhone',
    'deliverToEmail',
    'reference',
    'projectId',
    'projectName',
    'poDate',
    'expectedDate',
    'notes',
  ],
] as const;

const lineOf = (item: PurchaseOrderItem): PurchaseLine => {
  const { id: _id, purchaseOrderId: _order, receivedQty: _qty, receivedMeters: _meters, ...line } = item;
  const { customerAllocations: _allocations, ...fields } = line;
  return { ...fields, catalogSource: fields.catalogSource ?? 'inventory', unitCost: fields.unitCost ?? null };
};

const reservationOf = (lineId: string, allocation: CustomerAllocation) => {
  const {
    customerId,
    customerName,
    orderId,
    orderNumber,
    quantity,
    meters,
    labelColor = '#FACC15',
  } = allocation;
  const known = { customerId, orderId, orderNumber, meters };
  const given = Object.fromEntries(Object.entries(known).filter(([, value]) => value !== undefined));
  return { lineId, customerName, quantity, labelColor, ...given };
};

/** Nothing for one that can't be read. */
export function takeEarlierPurchaseOrder(earlier: Partial<PurchaseOrder>): StoredPurchaseOrder | undefined {
  const { businessId, branchId, poNumber, items, createdAt, updatedAt = createdAt, status } = earlier;
  if (
    !earlier.id ||
    !businessId ||
    !branchId ||
    !poNumber ||
    !createdAt ||
    !updatedAt ||
    !Array.isArray(items)
  ) {
    return undefined;
  }
  const id = namedUuid('purchase order', earlier.id);
  let seq = 0;
  const item = (name: string, at = createdAt) => {
    seq += 1;
    return { id: name, seq, at, deviceId: 'earlier' };
  };
  const change = (name: string, set: PurchaseFields, at?: string): PurchaseChange => ({
    ...item(`${id}:${name}`, at),
    set,
  });
  const header = Object.fromEntries(
    HEADER.flatMap((name) => (earlier[name as never] ? [[name, earlier[name as never]]] : [])),
  );
  const changes = [change('begun', { ...header, supplierId: supplierIdOf(earlier.supplierId ?? '') })];
  if (earlier.sentAt) changes.push(change('sent', { stage: 'sent' }, earlier.sentAt));

  const order: StoredPurchaseOrder = {
    id,
    businessId,
    branchId,
    poNumber,
    createdAt,
    updatedAt,
    resetEpoch: 0,
    changes,
    lines: [],
    reservations: [],
    arrivals: [],
    handovers: [],
  };
  for (const known of items) {
    const lineId = namedUuid('purchase line', known.id);
    order.lines.push({ ...item(lineId), ...lineOf(known) });
    const receivedQty = known.receivedQty ?? 0;
    if (receivedQty > 0) {
      const pieces = { lineId, from: 0, to: receivedQty, each: stockUnitsOf(known) };
      const meters = known.receivedMeters ? { meters: known.receivedMeters } : {};
      order.arrivals.push({
        ...item(`${lineId}:earlier`, earlier.receivedAt ?? updatedAt),
        ...pieces,
        ...meters,
      });
    }
    let from = 0;
    for (const allocation of known.customerAllocations ?? []) {
      if (allocation.status === 'cancelled') continue;
      const reservationId = namedUuid('purchase reservation', allocation.id);
      order.reservations.push({ ...item(reservationId), ...reservationOf(lineId, allocation) });
      const to = Math.min(receivedQty, from + (allocation.receivedQuantity ?? 0));
      if (to > from) {
        const claim = { lineId, from, to, reservationId, isClaim: true as const };
        order.arrivals.push({ ...item(`${reservationId}:earlier`), ...claim });
      }
      from = Math.max(from, to);
      const quantity = allocation.releasedQuantity ?? 0;
      if (quantity > 0)
        order.handovers.push({ ...item(`${reservationId}:released`), reservationId, quantity });
    }
  }
  if (status === 'closed' || status === 'cancelled') {
    changes.push(change(status, { stage: status }, earlier.closedAt ?? updatedAt));
  }
  if (earlier.expenseId) {
    const { expenseDeductedCash = false } = earlier;
    changes.push(
      change('expense', { expenseId: namedUuid('expense', earlier.expenseId), expenseDeductedCash }),
    );
  }
  if (earlier.paidAt) {
    const { paidBy = null, paymentMethod = 'others', paymentNotes = null } = earlier;
    changes.push(change('paid', { paidBy, paymentMethod, paymentNotes }, earlier.paidAt));
  }
  return order;
}

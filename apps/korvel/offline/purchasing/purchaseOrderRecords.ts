import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { takeEarlierPurchaseOrder } from './earlierPurchaseOrders';
import { isBindingAfterAll, readPurchaseOrder } from './purchaseOrderState';
import type { PurchaseOrderItem, StoredPurchaseOrder } from './records';
import { BUYERS } from './supplierRecords';

const isAllocated = ({ customerAllocations = [] }: PurchaseOrderItem) => customerAllocations.length > 0;

export const purchaseOrders = declareRecords<StoredPurchaseOrder>({
  name: 'purchase_orders',
  // A list reads these alone: an order may have hundreds of lines.
  columns: {
    number: ({ poNumber }) => poNumber,
    status: (order) => readPurchaseOrder(order).status,
    supplier: (order) => readPurchaseOrder(order).supplierName,
    total(order) {
      const { items, totalAmount } = readPurchaseOrder(order);
      return items.some(({ unitCost }) => unitCost !== null) ? totalAmount : undefined;
    },
    is_allocated: (order) => readPurchaseOrder(order).items.some(isAllocated),
    search(order) {
      const { poNumber, supplierName, status } = readPurchaseOrder(order);
      return searchForm(poNumber, supplierName, status);
    },
    created_at: ({ createdAt }) => createdAt,
  },
  indexes: [
    // All that the list shows, so that it is read off the index.
    'branch_id, created_at, status, is_allocated, number, supplier, total, search',
    'branch_id, status, created_at',
    'branch_id, number',
  ],
  // Read only for whoever buys: see `orderedFrom`.
  adds(order) {
    const { status, totalAmount } = readPurchaseOrder(order);
    return status === 'cancelled' ? [] : [{ on: order.createdAt, part: 'ordered', amount: totalAmount ?? 0 }];
  },
  outlives: isBindingAfterAll,
  domains: ['purchase_orders'],
  access: {
    dataset: 'purchasing',
    read: BUYERS,
    add: BUYERS,
    change: BUYERS,
    remove: ['purchase_orders.delete'],
    shares: 'purchases',
  },
  grows: {
    lines: 'change',
    reservations: ['purchase_orders.manage'],
    arrivals: ['purchase_orders.manage'],
    handovers: ['purchase_orders.manage'],
    changes: {
      stage: ['purchase_orders.manage'],
      expenseId: ['purchase_orders.manage'],
      expenseDeductedCash: ['purchase_orders.manage'],
      paidBy: ['purchase_orders.manage'],
      paymentMethod: ['purchase_orders.manage'],
      paymentNotes: ['purchase_orders.manage'],
      remittanceDeductionId: ['purchase_orders.manage'],
      undone: ['purchase_orders.manage'],
    },
  },
  cloud: wholeRecord({ table: 'korvel_purchase_orders' }),
  earlier: {
    key: 'korvel.purchase-orders.cache.v2',
    list: 'purchaseOrders',
    as: (known) => takeEarlierPurchaseOrder(known),
  },
});

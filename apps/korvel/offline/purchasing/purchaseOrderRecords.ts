import { declareTable, readRows } from '@/apps/korvel/offline/store/businessFile';
import { isMade } from '@/apps/korvel/offline/store/madeNames';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { searchForm } from '@/platform/values/searchForm';
import { takeEarlierPurchaseOrder } from './earlierPurchaseOrders';
import { isBindingAfterAll, readPurchaseOrder } from './purchaseOrderState';
import { BUYERS } from './supplierRecords';
import type { PurchaseOrderItem, PurchaseOrderStatus, StoredPurchaseOrder } from './types';

const isAllocated = ({ customerAllocations = [] }: PurchaseOrderItem) => customerAllocations.length > 0;

export const purchaseOrders = declareRecords<StoredPurchaseOrder>({
  name: 'purchase_orders',
  isSearched: true,
  // A list reads these alone: an order may have hundreds of lines.
  columns: {
    number: ({ poNumber }) => poNumber,
    status: (order) => readPurchaseOrder(order).status,
    supplier: (order) => readPurchaseOrder(order).supplierName,
    total(order) {
      const { items, totalAmount } = readPurchaseOrder(order);
      return items.some(({ unitCost }) => unitCost !== null) ? totalAmount : undefined;
    },
    paid_with: (order) => readPurchaseOrder(order).paymentMethod,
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
  outlives: (order) => (isBindingAfterAll(order) ? order : undefined),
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

const tally = (row: 'NEW' | 'OLD', change: 1 | -1) => `
  INSERT INTO purchase_order_counts VALUES (${row}.business_id, ${row}.branch_id, ${row}.status, ${change})
  ON CONFLICT DO UPDATE SET count = count + excluded.count;`;

/** How many there are of each state, kept by the file itself: after years the list opens as fast as in the first week. */
declareTable({
  name: 'purchase_order_counts',
  async prepare(sql) {
    if (await isMade(sql, 'purchase_order_counts')) return;
    await sql.run(`CREATE TABLE purchase_order_counts (business_id TEXT NOT NULL, branch_id TEXT NOT NULL,
      status TEXT NOT NULL, count INTEGER NOT NULL, PRIMARY KEY (business_id, branch_id, status)) WITHOUT ROWID`);
    for (const [name, event, work] of [
      ['added', 'INSERT', tally('NEW', 1)],
      ['changed', 'UPDATE', tally('OLD', -1) + tally('NEW', 1)],
      ['removed', 'DELETE', tally('OLD', -1)],
    ]) {
      const isChange =
        event === 'UPDATE' ? 'WHEN (OLD.status, OLD.branch_id) IS NOT (NEW.status, NEW.branch_id)' : '';
      await sql.run(`CREATE TRIGGER purchase_order_counts_${name} AFTER ${event} ON purchase_orders ${isChange}
        BEGIN ${work} END`);
    }
    await sql.run(`INSERT INTO purchase_order_counts
      SELECT business_id, branch_id, status, count(*) FROM purchase_orders GROUP BY 1, 2, 3`);
  },
});

export const purchaseOrderCounts = ({ businessId, branchId }: BranchScope) =>
  readRows<{ status: PurchaseOrderStatus; count: number }>(
    'SELECT status, count FROM purchase_order_counts WHERE business_id = ? AND branch_id = ? AND count > 0',
    [businessId, branchId],
  );

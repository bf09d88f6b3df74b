import { purchaseOrders } from '@/apps/korvel/offline/purchasing/purchaseOrderRecords';
import type { StoredPurchaseOrder } from '@/apps/korvel/offline/purchasing/types';
import { slowOf } from '@/apps/korvel/testing/slowOf';
import { findPurchaseOrder, pagePurchaseOrders, purchaseOrderStatusCounts } from './purchaseOrderList';

const branch = { businessId: 'b', branchId: 'main' };
const COUNT = 5000;
const LINES = 100;

const item = (id: string, seq: number) => ({ id, seq, at: '2026-01-01T00:00:00.000Z', deviceId: 'office' });
const line = { catalogSource: 'inventory' as const, orderedQty: 5, unitCost: 12.5, unit: 'pcs' };

const orderOf = (number: number): StoredPurchaseOrder => ({
  ...branch,
  id: `order-${number}`,
  poNumber: `PO-${number}`,
  resetEpoch: 0,
  updatedAt: '',
  createdAt: new Date(Date.UTC(2026, 0, 1) + number * 60_000).toISOString(),
  lines: Array.from({ length: LINES }, (_, index) => ({
    ...item(`${number}:${index}`, index + 2),
    ...line,
    productId: `product-${index}`,
    productName: `Product number ${index}`,
  })),
  reservations: [],
  arrivals: [],
  handovers: [],
  changes: [{ ...item(`${number}:begun`, 1), set: { supplierName: `Supplier ${number % 40}` } }],
});

test('among 5,000 orders of 100 lines the list, its search and one order open at once', async () => {
  for (let from = 0; from < COUNT; from += 500) {
    await purchaseOrders.save(Array.from({ length: 500 }, (_, index) => orderOf(from + index)));
  }
  const { records } = await pagePurchaseOrders(branch, { search: 'supplier 39' });
  expect(records).toHaveLength(50);
  expect(records[0]).toMatchObject({ supplierName: 'Supplier 39', totalAmount: 6250, status: 'draft' });
  const asked = {
    list: () => pagePurchaseOrders(branch),
    'search without a match': () => pagePurchaseOrders(branch, { search: 'nobody' }),
    counts: () => purchaseOrderStatusCounts(branch),
    one: () => findPurchaseOrder(branch, 'order-7'),
  };
  // Reading the orders themselves for the list would take a second.
  expect(await slowOf(asked, 50)).toEqual({});
});

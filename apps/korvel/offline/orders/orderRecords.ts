import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { takeEarlierOrders } from './earlierOrders';
import { listedAtOf, orderListOf, orderStatusOf, searchTextOfOrder } from './orderLists';
import { kitchenDueAtOf, readOrder, wantedAtOf } from './orderState';
import type { Order } from './records';
import { withDueTurns } from './stockTurns';

/** No screen reads closed orders: what it looks for is worked out when an order is stored. */
export const orders: RecordTable<Order> = declareRecords<Order>({
  name: 'orders',
  version: 2,
  domains: ['operations', 'reports'],
  relayed: 'orders',
  columns: {
    kind: ({ kind }) => kind,
    number: (order) => readOrder(order).details.number,
    is_open: (order) => readOrder(order).isOpen,
    balance: (order) => readOrder(order).balance,
    total: (order) => readOrder(order).total,
    // Null: called off, and seen by the kitchen.
    in_kitchen: (order) => {
      const { isInKitchen, isCancelled } = readOrder(order);
      return isInKitchen || (isCancelled ? undefined : false);
    },
    kitchen_at: (order) => readOrder(order).lastSend?.at,
    due_at: wantedAtOf,
    kitchen_due_at: kitchenDueAtOf,
    customer_id: (order) => readOrder(order).details.customerId,
    created_at: ({ createdAt }) => createdAt,
    list: orderListOf,
    listed_at: listedAtOf,
    order_type: (order) => readOrder(order).details.orderType ?? 'dine_in',
    order_status: orderStatusOf,
    search: searchTextOfOrder,
  },
  adds: ({ createdAt, kind }) => [{ on: createdAt, part: `orders:${kind}` }],
  indexes: [
    'branch_id, is_open, kind, created_at',
    'branch_id, in_kitchen, kitchen_at',
    'branch_id, created_at',
    'branch_id, kitchen_due_at',
    'branch_id, kind, due_at',
    'branch_id, number',
    'customer_id, created_at',
    // With what a list is narrowed by: what does not match is passed over without being read.
    'branch_id, list, listed_at, order_type, order_status, search',
    'branch_id, balance',
  ],
  access: {
    ...readers.orders,
    add: ['pos.use', 'orders.prepare'],
    change: ['pos.use', 'orders.prepare'],
    remove: [],
    shares: 'sales',
  },
  grows: {
    lines: 'change',
    sends: 'change',
    payments: 'change',
    releases: 'change',
    turns: 'change',
    changes: 'change',
    receipts: 'change',
  },
  // Two tills that were apart may have left a dish cancelled and ready at once: what follows for the stock, neither knew. Each of
  // them hears of the other, and devices that only watch write nothing.
  async afterJoin(changed, together) {
    const deviceId = await getOrCreateDeviceId();
    const hasHand = ({ lines, sends, payments, changes }: Order) =>
      [lines, sends, payments, changes].some((list) => list.some((item) => item.deviceId === deviceId));
    const settled: Order[] = [];
    for (const order of changed.filter(hasHand)) {
      const next = await withDueTurns(order, { deviceId }, together);
      if (next !== order) settled.push(next);
    }
    await orders.save(settled, together);
  },
  // The cloud takes no payment without its receipt.
  cloud: { ...wholeRecord({ table: 'korvel_orders', order: 21 }), after: ['sales'] },
  takesOver: takeEarlierOrders,
});

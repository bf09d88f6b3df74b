import {
  type Notice,
  type NoticeSource,
  newestBy,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { purchaseOrders } from '@/apps/korvel/offline/purchasing/purchaseOrderRecords';
import { readPurchaseOrder } from '@/apps/korvel/offline/purchasing/purchaseOrderState';
import type { PurchaseOrderTimelineEntry, StoredPurchaseOrder } from '@/apps/korvel/offline/purchasing/types';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { joined } from '@/platform/values/filledText';
import { listTimeline } from './purchaseOrderList';

const TITLES: Partial<Record<PurchaseOrderTimelineEntry['status'], string>> = {
  created: 'PO draft created',
  sent: 'PO sent',
  received: 'PO received',
  paid: 'PO marked paid',
  closed: 'PO closed',
  cancelled: 'PO cancelled',
  note_added: 'PO note added',
  expense_added: 'PO expense recorded',
};

/** An order that is older than this has long been settled. */
const ORDERS_OF_DAYS = 90;
const MOST_ORDERS = 60;

/** An order that is drafted, sent and paid in one morning is told of once, as it stands by then. */
function noticesOf(order: StoredPurchaseOrder, since: string): Notice[] {
  const { poNumber, supplierName } = readPurchaseOrder(order);
  const days = new Map(
    listTimeline(order)
      .filter(({ status }) => TITLES[status])
      .map((entry) => [philippineBusinessDate(entry.at), entry]),
  );
  return [...days.values()].flatMap(({ id, status, at, by, note }): Notice[] => {
    const title = TITLES[status];
    if (!title || at < since) return [];
    return [
      {
        id: stableId('po', id),
        category: status === 'expense_added' ? 'money' : 'purchase_orders',
        priority: status === 'cancelled' ? 'warning' : 'info',
        title,
        message: joined(poNumber, supplierName, note),
        relatedRoute: `/korvel/purchase-orders?orderId=${order.id}`,
        relatedEntityId: order.id,
        createdAt: at,
        details: { user: by },
      },
    ];
  });
}

export const purchaseNotices: NoticeSource = {
  for: ['purchase_orders.manage', 'purchase_orders.create'],
  domains: ['purchase_orders'],
  async list(branch) {
    const since = tellsSince();
    const orders = await purchaseOrders.find(branch, newestBy('created_at', MOST_ORDERS, ORDERS_OF_DAYS));
    return orders.flatMap((order) => noticesOf(order, since));
  },
};

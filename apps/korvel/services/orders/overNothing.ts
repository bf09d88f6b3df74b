import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import type { SettlementRequest } from '@/apps/korvel/services/sales/settlement';

interface Named {
  key: string;
  itemName: string;
  session: NonNullable<SettlementRequest['sessionContext']>;
  /** What the receipt says of its order, with the goods and what was paid for them before. */
  about: Partial<SaleTransaction>;
}

/** A receipt that takes no money: it says what was sold of an order that is paid, where no payment has done so. */
export function saleOverNothing(order: Order, { key, itemName, session, about }: Named): SettlementRequest {
  const { businessId, branchId, id, vertical } = order;
  const { customerId, customerName, projectId, projectName, orderType } = readOrder(order).details;
  return {
    businessId,
    branchId,
    businessVertical: vertical,
    sessionContext: session,
    userId: session.userId,
    customerId,
    customerName,
    projectId,
    projectName,
    orderType,
    items: [
      {
        catalogItemId: id,
        productId: id,
        name: itemName,
        price: 0,
        qty: 1,
        itemKind: 'service',
        inventoryPolicy: 'none',
      },
    ],
    payments: [],
    subtotal: 0,
    discountTotal: 0,
    taxTotal: 0,
    taxInclusive: true,
    total: 0,
    ...about,
    advanceOrderPaymentKind: 'settlement',
    idempotencyKey: key,
    tenderContext: {
      settlementKey: key,
      orderId: id,
      createdBy: session.userId,
      online: peekDeviceOnline() ?? true,
    },
  };
}

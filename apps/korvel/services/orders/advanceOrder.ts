import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/records';
import { type OperationalOrder, operationalOrderOf } from './operationalOrder';

/** Ordered now, wanted on another day. Read from the order and stored by nobody. */
export interface AdvanceOrder extends Omit<OperationalOrder, 'status'> {
  customerId: string;
  customerName: string;
  readyAt: string;
  readyDate: string;
  fulfillmentType: 'pickup' | 'delivery';
  status: 'pending' | 'queued' | 'preparing' | 'ready' | 'completed' | 'cancelled';
  paidAmount: number;
  /** Why the kitchen does not have it by now. */
  kitchenDispatchError?: string;
}

const STATES = {
  not_sent: 'pending',
  queued: 'queued',
  preparing: 'preparing',
  ready: 'ready',
  served: 'ready',
  cancelled: 'cancelled',
} as const;

/** Each change that a customer asked for has a reason; what is entered at the till while it is made has none. */
const revisionOf = ({ changes }: Order) => 1 + changes.filter(({ of, reason }) => !of && reason).length;

export function advanceOrderOf(order: Order): AdvanceOrder {
  const { isHandedOver, isCancelled, details, paid } = readOrder(order);
  const view = operationalOrderOf(order);
  const {
    customerId = '',
    customerName = '',
    readyAt = order.createdAt,
    fulfillmentType = 'pickup',
  } = details;
  return {
    ...view,
    customerId,
    customerName,
    readyAt,
    // In the business's time, as it was entered.
    readyDate: readyAt.slice(0, 10),
    fulfillmentType,
    revision: revisionOf(order),
    status: !isCancelled && isHandedOver ? 'completed' : STATES[view.servingStatus],
    paidAmount: paid,
    kitchenDispatchError: details.kitchenError,
  };
}

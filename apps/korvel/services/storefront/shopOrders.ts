import type { BusinessRecord, RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { leftToPay } from '@/apps/korvel/offline/storefront/shopSums';
import {
  type CourierBooking,
  courierBookings,
  type DistributionOrder,
  type OnlineOrder,
} from '@/apps/korvel/offline/storefront/storefrontRecords';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { changeShop, type ShopKind } from './shopCloud';

/** Somebody whom the shop calls itself: a rider from the corner, a cousin with a tricycle. */
export interface ManualCourierBooking {
  courierName: string;
  courierPhone?: string;
  trackingNumber?: string;
  fee: number;
  notes?: string;
}

export interface ShopOrderDetails<Order, Line> {
  order: Order;
  lines: Line[];
  courier?: CourierBooking;
}

interface OrdersOf<Order extends BusinessRecord, Line extends BusinessRecord> {
  orders: RecordTable<Order>;
  orderLines: RecordTable<Line>;
  /** A condition on the orders. */
  isOpen: string;
  /** The sentence for when no courier can be booked without a network. */
  courierOffline: string;
}

/** Reads what customers have ordered in one of the shops, as this device knows it, and who brings it. */
export function shopOrders<Order extends OnlineOrder | DistributionOrder, Line extends BusinessRecord>({
  orders,
  orderLines,
  isOpen,
  courierOffline,
}: OrdersOf<Order, Line>) {
  async function order(branch: BranchScope, id: string): Promise<ShopOrderDetails<Order, Line> | undefined> {
    const ofOrder = { where: 'order_id = ?', params: [id] };
    const [found, lines, [courier]] = await Promise.all([
      orders.get(branch, id),
      orderLines.find(branch, ofOrder),
      courierBookings.find(branch, { ...ofOrder, limit: 1 }),
    ]);
    return found && { order: found, lines, courier };
  }

  return {
    order,

    /** The newest first. */
    pageOrders: (
      branch: BranchScope,
      areOpen: boolean,
      place: { after?: string | null; limit?: number },
    ): Promise<RecordPage<Order>> =>
      orders.page(branch, {
        by: 'submitted_at',
        descending: true,
        where: areOpen ? isOpen : `NOT (${isOpen})`,
        ...place,
      }),

    async bookManualCourier(branch: BranchScope, id: string, booking: ManualCourierBooking): Promise<void> {
      const details = await order(branch, id);
      if (!details) throw new UserActionError('This order is not here any more.');
      const body = bookingOf(branch, details.order, details.lines.length, booking);
      const answer = await changeShop<{ booking: object }>(
        branch,
        { function: 'korvel-courier-action', body },
        courierOffline,
      );
      if (!answer.booking) throw new UserActionError('The courier booking was not saved.');
    },
  };
}

/** The same order has one courier: who presses twice, or corrects a name, books no second one. */
function bookingOf(
  { businessId, branchId }: BranchScope,
  order: OnlineOrder | DistributionOrder,
  lineCount: number,
  { fee, ...given }: ManualCourierBooking,
) {
  const isOnline = 'paymentMethod' in order;
  return {
    action: 'book',
    provider: 'manual',
    businessId,
    branchId,
    ...(isOnline ? { onlineOrderId: order.id } : { distributionOrderId: order.id }),
    idempotencyKey: `${isOnline ? 'online' : 'distribution'}-courier:${order.id}:manual`,
    recipientName: order.customerName,
    recipientPhone: order.customerPhone,
    deliveryAddress: order.deliveryAddress,
    packageDescription: `${lineCount} line(s) · ${order.orderNumber}`,
    ...given,
    quotedFee: fee,
    finalFee: fee,
    codAmount: isOnline && order.paymentMethod === 'cod' ? leftToPay(order, order.paidTotal) : 0,
  };
}

/** Sends what the shop decides about an order. */
export async function changeOrder(
  branch: BranchScope,
  kind: ShopKind,
  change: { orderId: string; action: string; [detail: string]: unknown },
  offline: string,
): Promise<void> {
  const { businessId, branchId } = branch;
  const body = { businessId, branchId, ...change };
  await changeShop(branch, { function: `korvel-${kind}-order-action`, body }, offline);
}

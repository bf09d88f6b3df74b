import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type CourierBooking,
  courierBookings,
  type DistributionOrder,
  type OnlineOrder,
} from '@/apps/korvel/offline/storefront/storefrontRecords';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { changeShop } from './shopCloud';

/** Somebody whom the shop calls itself: a rider from the corner, a cousin with a tricycle. */
export interface ManualCourierBooking {
  courierName: string;
  courierPhone?: string;
  trackingNumber?: string;
  fee: number;
  notes?: string;
}

interface BookedOrder {
  branch: BranchScope;
  order: OnlineOrder | DistributionOrder;
  lineCount: number;
  booking: ManualCourierBooking;
  offline: string;
}

/** The same order has one courier: who presses twice, or corrects a name, books no second one. */
export async function bookCourier({ branch, order, lineCount, booking, offline }: BookedOrder) {
  const { businessId, branchId } = branch;
  const { fee, ...given } = booking;
  const isOnline = 'paymentMethod' in order;
  const body = {
    ...{ action: 'book', provider: 'manual', businessId, branchId },
    ...(isOnline ? { onlineOrderId: order.id } : { distributionOrderId: order.id }),
    idempotencyKey: `${isOnline ? 'online' : 'distribution'}-courier:${order.id}:manual`,
    recipientName: order.customerName,
    recipientPhone: order.customerPhone,
    deliveryAddress: order.deliveryAddress,
    packageDescription: `${lineCount} line(s) · ${order.orderNumber}`,
    ...given,
    quotedFee: fee,
    finalFee: fee,
    codAmount: isOnline && order.paymentMethod === 'cod' && order.paymentStatus !== 'paid' ? order.total : 0,
  };
  const answer = await changeShop<{ booking: object }>(
    branch,
    { function: 'korvel-courier-action', body },
    offline,
  );
  if (!answer.booking) throw new UserActionError('The courier booking was not saved.');
}

export const courierOf = async (branch: BranchScope, orderId: string): Promise<CourierBooking | undefined> =>
  (await courierBookings.find(branch, { where: 'order_id = ?', params: [orderId], limit: 1 }))[0];

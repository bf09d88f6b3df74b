import type { OperationalOrder } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import { type AdvanceOrder, advanceOrders, isWaiting } from '@/apps/korvel/offline/orders/advanceOrders';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { verticalPosService } from '@/apps/korvel/services/kitchen/verticalPosService';
import { requestOperationalSync } from '@/apps/korvel/services/sync/operationalSyncSignal';
import { balanceOf, withDeposit } from './advanceOrderRules';
import { advanceOrderService } from './advanceOrderService';

const isDue = (order: AdvanceOrder) =>
  isWaiting(order) &&
  order.status === 'pending' &&
  order.kitchenPrepAt !== undefined &&
  Date.parse(order.kitchenPrepAt) <= Date.now();

async function send(order: AdvanceOrder, together: Together): Promise<OperationalOrder | undefined> {
  const { businessId, branchId, kitchenOrderId: id, orderNumber } = order;
  const ref = { businessId, branchId, orderId: id };
  const known = await verticalPosService.getOrder(ref, together);
  await advanceOrders.save([{ ...order, status: 'queued' }], together);
  // Another till was first.
  if (known) return undefined;
  const { lines, customerId, customerName, customerPriceTier, discount, discountTotal } = order;
  await verticalPosService.createOrder(
    {
      businessId,
      branchId,
      id,
      orderNumber,
      vertical: order.businessVertical,
      paymentFlow: 'pay_on_bill_out',
      sourceAdvanceOrderId: order.id,
      cart: lines,
      orderType: order.orderType,
      deliveryAddress: order.deliveryAddress,
      deliveryContact: order.customerPhone,
      note: order.notes,
      customerId,
      customerName,
      customerPriceTier,
      discount,
      discountTotal,
      additionalCharges: withDeposit(order.additionalCharges, order),
      total: balanceOf(order),
    },
    together,
  );
  return (await verticalPosService.sendToPreparation(ref, together)).order;
}

/**
 * Tells the kitchen of what was ordered ahead and has to be started by now: from then on it is an open bill. Every till of
 * the branch looks, and whichever is first makes the same order.
 */
export async function sendDueOrders(branch: {
  businessId: string;
  branchId: string;
}): Promise<OperationalOrder[]> {
  const due = (await advanceOrderService.list(branch)).filter(isDue);
  const sent: OperationalOrder[] = [];
  for (const { id } of due) {
    const order = await writeTogether(async (together) => {
      const latest = await advanceOrders.get(branch, id, together);
      return latest && isDue(latest) ? send(latest, together) : undefined;
    });
    if (order) sent.push(order);
  }
  if (sent.length > 0) requestOperationalSync('sale');
  return sent;
}

import type { OperationalOrder } from '@/apps/korvel/services/orders/operationalOrder';
import { overpaidText } from '@/apps/korvel/services/orders/orderPayments';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { notify } from '@/platform/device/dialogs';

/** Takes a bill that nobody pays any more out of the cart, and tells the cashier what they can't know by themselves. */
export function leaveClosedBill(cart: PosCart, order: OperationalOrder, closedBy: 'here' | 'others'): void {
  if (order.id !== cart.view().activeOperationalOrderId) return;
  cart.leaveClosedOrder(order);
  if (order.overpaid > 0) {
    void notify('This bill is closed', overpaidText(order));
  } else if (closedBy === 'others') {
    void notify(
      'This bill is closed',
      cart.view().cart.length > 0
        ? 'It was paid or cancelled on another device. What you had not sent yet is a new order now.'
        : 'It was paid or cancelled on another device.',
    );
  }
}

import type { Order } from '@/apps/korvel/offline/orders/types';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { itemOfLine } from '@/apps/korvel/services/pos/cart/soldLine';
import { operationalOrderOf } from './operationalOrder';

/** All of an order as the till would charge it: to the centavo, and with each fee where a receipt shows it. */
export function orderedItems(order: Order): TransactionItem[] {
  const view = operationalOrderOf(order);
  const cart = createPosCart(order.businessId);
  const lines = view.lines.map((line) => ({ ...line, paidBy: undefined }));
  cart.resumeAdvanceOrder({ ...view, lines, owedCharges: view.additionalCharges });
  const known = new Map(view.lines.map((line) => [line.id, line]));
  return (cart.prepareTransaction([])?.items ?? []).map((line) => {
    const { unitCost, uses } = known.get(line.cartLineId ?? '') ?? {};
    return { ...itemOfLine(line), unitCost, uses };
  });
}

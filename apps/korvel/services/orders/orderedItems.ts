import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { isCharge } from '@/apps/korvel/offline/sales/transactionTotals';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { itemOfLine } from '@/apps/korvel/services/pos/cart/soldLine';
import { roundMoney } from '@/platform/values/money';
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

/** Goods that the customer keeps: neither fees, nor what came back. */
export function keptGoods(order: Order): TransactionItem[] {
  const back = order.payments.flatMap(({ returned = {} }) => Object.entries(returned));
  return orderedItems(order).flatMap((item) => {
    const returned = back.reduce((sum, [id, quantity]) => (id === item.id ? sum + quantity : sum), 0);
    const qty = roundQuantity(item.qty - returned);
    if (isCharge(item) || qty <= 0) return [];
    const share = qty / item.qty;
    const { lineTotal, baseQuantity } = item;
    return [
      {
        ...item,
        qty,
        lineTotal: roundMoney(lineTotal * share),
        baseQuantity: baseQuantity && roundQuantity(baseQuantity * share),
      },
    ];
  });
}

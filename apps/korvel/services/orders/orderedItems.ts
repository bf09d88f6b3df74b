import { costOfLine } from '@/apps/korvel/offline/inventory/recipes/uses';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { isCharge } from '@/apps/korvel/offline/sales/transactionTotals';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { itemOfLine } from '@/apps/korvel/services/pos/cart/soldLine';
import { roundMoney } from '@/platform/values/money';
import { OPEN_MENU } from './cateringBooking';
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

const goodsIdOf = ({ productId, variantId }: TransactionItem) => variantId || productId;

export function partOfItem(item: TransactionItem, qty: number): TransactionItem {
  const { lineTotal, baseQuantity } = item;
  const share = qty / item.qty;
  return {
    ...item,
    qty,
    lineTotal: roundMoney(lineTotal * share),
    baseQuantity: baseQuantity && roundQuantity(baseQuantity * share),
  };
}

/** Goods that the customer keeps, beyond those that were `sold` before: neither fees, nor what came back to be sold again. */
export function keptGoods(order: Order, sold: readonly TransactionItem[] = []): TransactionItem[] {
  const known = new Map<string, number>();
  for (const item of sold) known.set(goodsIdOf(item), (known.get(goodsIdOf(item)) ?? 0) + item.qty);
  return orderedItems(order).flatMap((item) => {
    const hasCost = costOfLine(item) !== undefined;
    const back = order.payments.filter(({ isBroken }) => !(isBroken && hasCost));
    const returned = back.reduce((sum, payment) => sum + (payment.returned?.[item.id] ?? 0), 0);
    const kept = Math.max(0, item.qty - returned);
    const left = known.get(goodsIdOf(item)) ?? 0;
    known.set(goodsIdOf(item), Math.max(0, left - kept));
    const qty = roundQuantity(kept - left);
    return isCharge(item) || qty <= 0 ? [] : [partOfItem(item, qty)];
  });
}

/**
 * What a party eats, for the guests beyond those for whom it was `sold` before. Their price is for all of it: each dish has the same
 * part.
 */
export function dishesOfParty(
  order: Order,
  sold: ReadonlyArray<readonly TransactionItem[]>,
): TransactionItem[] {
  const { pax = 0, pricePerPax = 0 } = readOrder(order).details;
  const before = sold.reduce((sum, dishes) => sum + Math.max(0, ...dishes.map(({ qty }) => qty)), 0);
  const guests = pax - before;
  // The kitchen may have been told of a dish twice, as more guests came.
  const dishes = new Map(
    orderedItems(order).flatMap((item) => (isCharge(item) ? [] : [[goodsIdOf(item), item] as const])),
  );
  if (guests <= 0) return [];
  const price = pricePerPax / dishes.size;
  return [...dishes.values()].map((dish) => ({
    ...partOfItem(dish, guests),
    ...(dish.productId === OPEN_MENU && { name: 'Catering' }),
    price: roundMoney(price),
    lineTotal: roundMoney(price * guests),
  }));
}

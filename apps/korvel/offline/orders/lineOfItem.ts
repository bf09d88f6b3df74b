import { CHARGE } from '@/apps/korvel/offline/sales/transactionTotals';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import { writtenPlaceOf } from './places';
import type { Order, OrderLine } from './types';

/**
 * The line of an order that a receipt's line has charged. Whoever changes a line at the till charges the one that takes its place, while
 * the receipt names the one that the cart had opened.
 */
export function lineOfItem(
  order: Order,
  saleId: string,
  { cartLineId, productId }: Pick<TransactionItem, 'cartLineId' | 'productId'>,
): OrderLine | undefined {
  const name = cartLineId ?? productId.replace(CHARGE, '');
  const opened = order.lines.find(({ id }) => id === name);
  const place = opened ? writtenPlaceOf(opened) : name;
  const charged = order.payments.find(({ id }) => id === saleId)?.lineIds;
  const lines = order.lines.filter(({ id }) => charged?.includes(id) ?? true);
  const itself = charged && lines.find(({ id }) => id === name);
  return itself ?? lines.findLast((line) => [writtenPlaceOf(line), line.productId].includes(place));
}

import type { MenuItemConfiguration } from '@/apps/korvel/offline/editions/editionRecords';
import type { OperationalOrder, OperationalOrderLine } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import type { CartLine } from '@/apps/korvel/offline/pos/records';
import type { TransactionItem } from '@/apps/korvel/offline/sales/records';
import { lineTotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import { posCartLineKey } from '@/apps/korvel/services/pos/cart/linePricing';
import { soldLineOf } from '@/apps/korvel/services/pos/cart/soldLine';
import { roundMoney } from '@/platform/values/money';

export const activeLines = ({ lines = [] }: Pick<OperationalOrder, 'lines'>): OperationalOrderLine[] =>
  lines.filter(({ status }) => status !== 'cancelled');

export const sumOfLines = (lines: readonly OperationalOrderLine[]) =>
  roundMoney(lines.reduce((sum, { lineTotal }) => sum + lineTotal, 0));

/** What an open bill comes to: two tills may have added to it at once, and neither knew the sum of both. */
export const billTotalOf = (order: OperationalOrder): number =>
  roundMoney(Math.max(0, (order.total ?? 0) + sumOfLines(activeLines(order)) - (order.subtotal ?? 0)));

export const isOpen = ({
  status,
  transactionId,
}: Pick<OperationalOrder, 'status' | 'transactionId'>): boolean =>
  !transactionId && status !== 'paid' && status !== 'cancelled';

const isCooked = ({ itemKind, inventoryPolicy }: CartLine) =>
  itemKind === 'menu_item' || inventoryPolicy === 'recipe';

/** A line of the cart as the kitchen gets it. */
export function orderLineOf(
  line: CartLine,
  menuItem: MenuItemConfiguration | undefined,
): OperationalOrderLine {
  const { cartLineId: _, price: unitPrice, qty: quantity, ...goods } = soldLineOf(line);
  return {
    ...goods,
    id: posCartLineKey(line),
    unitPrice,
    quantity,
    lineTotal: lineTotalOf(line),
    station: menuItem?.preparationStation ?? (isCooked(line) ? 'kitchen' : undefined),
    status: 'draft',
    updatedAt: new Date().toISOString(),
  };
}

/** The line as a sale would have it: stock is counted in the same way. */
export const soldItemOf = ({ unitPrice, quantity, ...line }: OperationalOrderLine): TransactionItem => ({
  ...line,
  cartLineId: line.id,
  price: unitPrice,
  qty: quantity,
});

/** The lines that somebody has to prepare, by where that is done, in the order in which they were asked for. */
export function groupPreparationLineIds(
  lines: readonly OperationalOrderLine[],
): ReadonlyMap<string, readonly string[]> {
  const stations = new Map<string, string[]>();
  for (const { id, station } of lines) {
    if (station) stations.set(station, [...(stations.get(station) ?? []), id]);
  }
  return stations;
}

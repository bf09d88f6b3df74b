import { type BillTerms, billTotalsOf } from '@/apps/korvel/offline/pos/cartTotals';
import type { SaleTotals } from '@/apps/korvel/offline/pos/types';
import { CENTAVO_TOLERANCE, roundMoney } from '@/platform/values/money';

/** The sums of an order from a shop's link, as the cloud tells them. */
export interface OrderSums {
  /** The sum of the goods. */
  subtotal: number;
  /** The fee as it was ordered. */
  deliveryFee?: number;
  terms?: BillTerms & {
    /** The fees and the items' discounts that are on its bill by now. */
    charges?: ReadonlyArray<{ label: string; amount: number }>;
  };
}

const chargesOf = ({ deliveryFee = 0, terms }: OrderSums) =>
  terms?.charges ?? (deliveryFee > 0 ? [{ label: 'Delivery fee', amount: deliveryFee }] : []);

/** The totals that the till will charge for it. */
export const totalsOfOrder = (order: OrderSums): SaleTotals =>
  billTotalsOf([{ price: order.subtotal, qty: 1 }], chargesOf(order), order.terms);

/** How much its customer has yet to pay. */
export function leftToPay(order: OrderSums, paid = 0): number {
  const left = roundMoney(totalsOfOrder(order).total - paid);
  return left > CENTAVO_TOLERANCE ? left : 0;
}

/** How the total came about, as a till's cart shows it; nothing where it is the sum of the goods. */
export function sumsBefore(
  order: OrderSums,
  say: (text: string) => string,
): Array<[label: string, amount: number]> {
  const totals = totalsOfOrder(order);
  const { subtotal, total, serviceChargeName, serviceChargeTotal, taxName, taxTotal, taxInclusive } = totals;
  if (total === subtotal && totals.discountTotal === 0) return [];
  const rows: Array<[string, number]> = [
    [say('Discount'), -totals.discountTotal],
    ...chargesOf(order).map(({ label, amount }): [string, number] => [say(label), amount]),
    [say(serviceChargeName), serviceChargeTotal],
    [taxInclusive ? `${taxName} ${say('(included)')}` : taxName, taxTotal],
  ];
  return [[say('Subtotal'), subtotal], ...rows.filter(([, amount]) => amount !== 0)];
}

/** The sums of a wholesale order: for what has come, or what was asked for until then. */
export const sumsOfWholesale = ({
  deliveredSubtotal,
  requestedSubtotal,
  terms,
}: {
  deliveredSubtotal?: number | null;
  requestedSubtotal: number;
  terms?: BillTerms;
}): OrderSums => ({ subtotal: deliveredSubtotal ?? requestedSubtotal, terms });

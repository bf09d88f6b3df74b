import { lineTotalOf, type PricedLine, subtotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import {
  calculateServiceCharge,
  calculateTax,
  getServiceChargeName,
  getTaxName,
  type SaleRules,
} from '@/apps/korvel/offline/workspace/taxRules';
import { roundMoney } from '@/platform/values/money';
import { timesOf } from './measureKind';
import type { CartLine, CheckoutCharge, OrderType, PosDiscount, SaleTotals, SoldGoods } from './types';

const percent = (rate: number) => Math.min(100, Math.max(0, rate));

/** What a discount takes off, to the centavo. */
export function discountAmountOf(discount: PosDiscount | undefined, subtotal: number): number {
  if (!discount || subtotal <= 0 || subtotal < Math.max(0, discount.minimumSubtotal ?? 0)) return 0;
  const { type, kind, rate, amount, guests = 1 } = discount;
  if (type === 'manual' && kind !== 'percentage') {
    return roundMoney(Math.min(subtotal, Math.max(0, amount ?? 0)));
  }
  const share = subtotal / Math.max(1, guests);
  return roundMoney((share * percent(rate ?? (type === 'manual' ? 0 : 10))) / 100);
}

/** Everything below the lines of a cart. Each amount is whole centavos, so that what is shown adds up. */
export function cartTotalsOf(
  cart: readonly PricedLine[],
  discount: PosDiscount | undefined,
  orderType: OrderType,
  profile: SaleRules | undefined,
  /** The discounts on single items: nobody is let off the same peso twice. */
  itemDiscounts = 0,
): SaleTotals {
  const subtotal = subtotalOf(cart);
  const asked = roundMoney(subtotal - itemDiscounts);
  const discountTotal = discountAmountOf(discount, asked);
  const serviceChargeTotal = profile ? calculateServiceCharge(profile, asked, discountTotal, orderType) : 0;
  const taxTotal = profile ? calculateTax(profile, asked - discountTotal, serviceChargeTotal) : 0;
  const taxInclusive = profile?.taxPriceMode !== 'exclusive';
  return {
    subtotal,
    discountTotal,
    serviceChargeTotal,
    serviceChargeName: profile ? getServiceChargeName(profile) : 'Service Charge',
    serviceChargeRate: profile?.serviceChargeRate ?? 10,
    taxTotal,
    taxName: profile ? getTaxName(profile) : 'Tax',
    taxRate: profile?.taxRate ?? 12,
    taxInclusive,
    total: roundMoney(subtotal - discountTotal + serviceChargeTotal + (taxInclusive ? 0 : taxTotal)),
  };
}

/** The terms that decide over the sum of a bill, beside its lines. */
export interface BillTerms {
  orderType?: OrderType;
  rules?: SaleRules;
  discount?: PosDiscount;
}

/** The totals of a bill with its fees, and with the discounts on single items. */
export function billTotalsOf(
  goods: readonly PricedLine[],
  charges: ReadonlyArray<{ amount: number }>,
  { orderType = 'dine_in', rules, discount }: BillTerms = {},
): SaleTotals {
  const itemDiscounts = charges.reduce((sum, { amount }) => sum - Math.min(0, amount), 0);
  const totals = cartTotalsOf(goods, discount, orderType, rules, itemDiscounts);
  const due = totals.total + charges.reduce((sum, { amount }) => sum + amount, 0);
  return { ...totals, total: Math.max(0, roundMoney(due)) };
}

/** How much tax is in a part of the money. */
export const taxWithin = (
  part: number,
  { taxTotal, total }: Pick<SaleTotals, 'taxTotal' | 'total'>,
): number => (total > 0 ? roundMoney((taxTotal * Math.min(part, total)) / total) : 0);

export type ChargedLine = PricedLine & Partial<SoldGoods>;

/**
 * The amount of a charge for the goods as they are. A charge that follows the goods has only its sign in its
 * own amount.
 */
function amountFor(
  { amount, percent, each, catalogItemId: key }: CheckoutCharge,
  lines: ReadonlyMap<string, ChargedLine>,
): number {
  const line = lines.get(key ?? '');
  if (each && line) return Math.sign(amount) * roundMoney(each.pesos * Math.max(0, timesOf(each.per, line)));
  if (percent === undefined) return amount;
  const worth = line ? lineTotalOf(line) : subtotalOf([...lines.values()]);
  return Math.sign(amount) * roundMoney((worth * percent) / 100);
}

/**
 * The charges that hold for what is sold, whose lines are given by their keys. One goes when its line is gone, and a line that got
 * smaller is not discounted below nothing.
 */
export function chargesThatHold(
  charges: readonly CheckoutCharge[],
  lines: ReadonlyMap<string, ChargedLine>,
): CheckoutCharge[] {
  const left = new Map(Array.from(lines, ([key, line]) => [key, lineTotalOf(line)]));
  const held = charges.flatMap((charge) => {
    const { catalogItemId: key } = charge;
    const worth = key ? left.get(key) : Number.POSITIVE_INFINITY;
    if (worth === undefined) return [];
    const amount = amountFor(charge, lines);
    if (!key || amount >= 0) return [amount === charge.amount ? charge : { ...charge, amount }];
    const off = Math.min(-amount, worth);
    left.set(key, roundMoney(worth - off));
    return off > 0 ? [{ ...charge, amount: -off }] : [];
  });
  // A discount on the whole sale takes no more than the items' own discounts have left.
  let rest = [...left.values()].reduce((sum, worth) => sum + worth, 0);
  return held.map((charge) => {
    // A deposit was paid, whatever is left of the order: nobody loses the difference.
    if (charge.catalogItemId || charge.amount >= 0 || charge.isDeposit) return charge;
    const off = Math.min(-charge.amount, roundMoney(rest));
    rest -= off;
    return { ...charge, amount: 0 - off };
  });
}

export const sumOfCharges = (charges: readonly CheckoutCharge[]): number =>
  roundMoney(charges.reduce((sum, { amount }) => sum + amount, 0));

/** How much somebody had paid of a sale before the rest was charged. */
export const paidAheadOf = ({ additionalCharges = [] }: { additionalCharges?: CheckoutCharge[] }): number =>
  0 - sumOfCharges(additionalCharges.filter(({ isDeposit }) => isDeposit));

/** By this key a line is found, in the cart and by the charges that belong to it. */
export const posCartLineKey = ({
  cartLineId,
  catalogItemId,
}: Pick<CartLine, 'cartLineId' | 'catalogItemId'>) => cartLineId || catalogItemId;

import type { OrderType, PosDiscount, SaleTotals } from '@/apps/korvel/offline/pos/records';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';
import { type PricedLine, subtotalOf } from '@/apps/korvel/services/sales/rules/transactionTotals';
import {
  calculateServiceCharge,
  calculateTax,
  getServiceChargeName,
  getTaxName,
} from '@/apps/korvel/services/workspace/taxRules';
import { roundMoney } from '@/platform/values/money';

const percent = (rate: number) => Math.min(100, Math.max(0, rate));

/** What a discount takes off, to the centavo. */
export function discountAmountOf(discount: PosDiscount | undefined, subtotal: number): number {
  if (!discount || subtotal <= 0 || subtotal < Math.max(0, discount.minimumSubtotal ?? 0)) return 0;
  const { type, kind, rate, amount } = discount;
  if (type === 'manual' && kind !== 'percentage') {
    return roundMoney(Math.min(subtotal, Math.max(0, amount ?? 0)));
  }
  return Math.round(subtotal * percent(rate ?? (type === 'manual' ? 0 : 10))) / 100;
}

/** Everything below the lines of a cart. Each amount is whole centavos, so that what is shown adds up. */
export function cartTotalsOf(
  cart: readonly PricedLine[],
  discount: PosDiscount | undefined,
  orderType: OrderType,
  profile: BusinessProfile | undefined,
  /** What single items are cheaper by: nobody is let off the same peso twice. */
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

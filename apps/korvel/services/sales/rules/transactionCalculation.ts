import { roundMoneyHalfUp as round } from '@/platform/values/money';

export const CALCULATION_SEQUENCE = [
  'base_price',
  'modifier_price',
  'line_discount',
  'order_discount_allocation',
  'service_charge',
  'tax',
  'cash_rounding',
] as const;

export interface CalculationLine {
  id: string;
  baseUnitPrice: number;
  modifierUnitPrice?: number;
  quantity: number;
  lineDiscount?: number;
  /** In percent. */
  taxRate?: number;
  taxExempt?: boolean;
}

export interface CalculationInput {
  lines: readonly CalculationLine[];
  orderDiscount?: number;
  /** In percent. */
  serviceChargeRate?: number;
  /** Of the discounted amount, unless this is false. */
  serviceChargeAppliesAfterDiscount?: boolean;
  taxInclusive?: boolean;
  tip?: number;
  /** The total becomes a multiple of it. */
  cashRoundingIncrement?: number;
}

const between = (amount: number, lowest: number, highest: number) =>
  Math.min(highest, Math.max(lowest, amount));

/** The totals of a sale from its priced lines, for whoever has no cart. */
export function calculateTransaction(input: CalculationInput) {
  const { lines, taxInclusive = false, cashRoundingIncrement = 0 } = input;
  const sumOf = (amount: (line: CalculationLine) => number) =>
    round(lines.reduce((sum, line) => sum + amount(line), 0));
  const grossOf = ({ baseUnitPrice, modifierUnitPrice = 0, quantity }: CalculationLine) =>
    (baseUnitPrice + modifierUnitPrice) * quantity;

  const baseSubtotal = sumOf(({ baseUnitPrice, quantity }) => baseUnitPrice * quantity);
  const modifierTotal = sumOf(({ modifierUnitPrice = 0, quantity }) => modifierUnitPrice * quantity);
  const lineDiscountTotal = sumOf((line) => between(line.lineDiscount ?? 0, 0, grossOf(line)));
  const afterLineDiscounts = round(baseSubtotal + modifierTotal - lineDiscountTotal);

  const orderDiscount = round(between(input.orderDiscount ?? 0, 0, afterLineDiscounts));
  const afterDiscounts = round(afterLineDiscounts - orderDiscount);
  const shareOf = (line: CalculationLine) =>
    afterLineDiscounts > 0
      ? round((orderDiscount * (grossOf(line) - (line.lineDiscount ?? 0))) / afterLineDiscounts)
      : 0;
  const allocatedOrderDiscount = lines.map((line) => ({ id: line.id, amount: shareOf(line) }));

  const chargeBase =
    input.serviceChargeAppliesAfterDiscount === false ? baseSubtotal + modifierTotal : afterDiscounts;
  const serviceCharge = round((chargeBase * Math.max(0, input.serviceChargeRate ?? 0)) / 100);

  const tax = sumOf((line) => {
    if (line.taxExempt || !line.taxRate) return 0;
    const taxable = Math.max(0, grossOf(line) - (line.lineDiscount ?? 0) - shareOf(line));
    return taxInclusive ? taxable - taxable / (1 + line.taxRate / 100) : (taxable * line.taxRate) / 100;
  });

  const tip = round(Math.max(0, input.tip ?? 0));
  const exactTotal = round(afterDiscounts + serviceCharge + tip + (taxInclusive ? 0 : tax));
  const total =
    cashRoundingIncrement > 0
      ? round(Math.round(exactTotal / cashRoundingIncrement) * cashRoundingIncrement)
      : exactTotal;
  return {
    sequence: CALCULATION_SEQUENCE,
    baseSubtotal,
    modifierTotal,
    lineDiscountTotal,
    orderDiscount,
    allocatedOrderDiscount,
    serviceCharge,
    tax,
    taxInclusive,
    tip,
    roundingAdjustment: round(total - exactTotal),
    total,
  };
}

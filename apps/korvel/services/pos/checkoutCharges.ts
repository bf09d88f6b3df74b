import type { CartLine, CheckoutCharge, TransactionDraft } from '@/apps/korvel/offline/pos/records';
import { lineTotalOf } from '@/apps/korvel/services/sales/rules/transactionTotals';
import { roundMoney } from '@/platform/money';
import { posCartLineKey } from './linePricing';

export const sumOfCharges = (charges: readonly CheckoutCharge[]): number =>
  roundMoney(charges.reduce((sum, { amount }) => sum + amount, 0));

/** Those that hide in the price of their line, and those that stand on the receipt by themselves. */
export function classifyCheckoutCharges(charges: readonly CheckoutCharge[]) {
  const isIncluded = (charge: CheckoutCharge) =>
    Boolean(charge.catalogItemId) && charge.receiptVisibility !== 'line_item';
  return {
    included: charges.filter(isIncluded),
    visible: charges.filter((charge) => !isIncluded(charge)),
    total: sumOfCharges(charges),
  };
}

/** A charge goes when the line that it was made for has left the cart. */
export function chargesOfCart(
  charges: readonly CheckoutCharge[],
  cart: readonly CartLine[],
): CheckoutCharge[] {
  const keys = new Set(cart.map(posCartLineKey));
  return charges.filter(({ catalogItemId }) => !catalogItemId || keys.has(catalogItemId));
}

const feeLine = (id: string, name: string, amount: number): CartLine => ({
  catalogItemId: `checkout-fee:${id}`,
  productId: `checkout-fee:${id}`,
  name,
  price: amount,
  retailPrice: amount,
  qty: 1,
  unit: 'fee',
  baseUnit: 'fee',
  baseUnitQuantity: 1,
  appliedPriceTier: 'retail',
  itemKind: 'service',
  inventoryPolicy: 'none',
});

/** The draft with its charges in its lines and totals: what the customer pays and the receipt shows. */
export function addCheckoutCharges(
  draft: TransactionDraft,
  entered: readonly CheckoutCharge[],
): TransactionDraft {
  const charges = chargesOfCart(entered, draft.items);
  if (charges.length === 0) return { ...draft, additionalCharges: undefined };
  const { included, visible, total: added } = classifyCheckoutCharges(charges);
  // ₱5 on 30 pieces is no whole number of centavos a piece: what the pieces miss gets a line of its own.
  let remainder = 0;
  const items = draft.items.map((line) => {
    const ofLine = included.filter(({ catalogItemId }) => catalogItemId === posCartLineKey(line));
    const amount = sumOfCharges(ofLine);
    if (amount === 0) return line;
    const charged = { ...line, price: roundMoney(line.price + amount / line.qty) };
    remainder += lineTotalOf(line) + amount - lineTotalOf(charged);
    return charged;
  });
  const missing = roundMoney(remainder);
  const total = roundMoney(draft.total + added);
  const [payment, ...otherPayments] = draft.payments;
  const paysAll = payment && otherPayments.length === 0 && payment.amount === draft.total;
  return {
    ...draft,
    items: [
      ...items,
      ...visible.map(({ id, label, amount }) => feeLine(id, label, amount)),
      ...(missing === 0 ? [] : [feeLine('rounding', 'Rounding', missing)]),
    ],
    additionalCharges: charges,
    subtotal: roundMoney(draft.subtotal + added),
    total,
    payments: paysAll ? [{ ...payment, amount: total }] : draft.payments,
  };
}

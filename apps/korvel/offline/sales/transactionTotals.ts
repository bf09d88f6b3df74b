import { isSameMoney, roundMoney } from '@/platform/values/money';
import type { SaleTransaction } from './types';

export interface PricedLine {
  price: number;
  qty: number;
}

/** The one way to the amount of a line: the cart, the sale, its receipt and its refunds all show this. */
export const lineTotalOf = ({ price, qty }: PricedLine): number => roundMoney(price * qty);

/**
 * Answers by how much these lines were cheaper while half a centavo could go down: 285.53 × 1.5 came to
 * 428.29. Orders are added up anew each time, and who has paid theirs owes nothing since.
 */
export const oncePricedLower = (lines: readonly PricedLine[]): number =>
  roundMoney(
    lines.reduce((sum, line) => sum + lineTotalOf(line) - Math.round(line.price * line.qty * 100) / 100, 0),
  );

/** The sum of what the lines show, so that a receipt adds up when it is checked by hand. */
export const subtotalOf = (lines: readonly PricedLine[]): number =>
  roundMoney(lines.reduce((sum, line) => sum + lineTotalOf(line), 0));

/** How the ids of lines begin that are a fee or a discount. */
export const CHARGE = 'checkout-fee:';

/** Names what was paid ahead, as it comes off the rest. */
export const DEPOSIT = `${CHARGE}deposit`;

/** Whether a line of a sale is a fee or a discount, and no goods. */
export const isCharge = ({ productId }: { productId?: string }): boolean =>
  productId?.startsWith(CHARGE) ?? false;

/** The id of the fee for bringing it. */
export const DELIVERY_FEE = 'delivery-fee';

/** The services that a store which delivers and installs counts apart from its other fees. */
export function serviceOfCharge({
  productId,
  name,
}: {
  productId: string;
  name: string;
}): 'trucking' | 'installation' | undefined {
  if (productId === `${CHARGE}${DELIVERY_FEE}`) return 'trucking';
  return /\b(labou?r|install)/i.test(name) ? 'installation' : undefined;
}

export interface StatedTotals {
  items: readonly PricedLine[];
  subtotal: number;
  discountTotal: number;
  serviceChargeTotal?: number;
  taxTotal: number;
  total: number;
  /** The prices hold the tax already. */
  taxInclusive?: boolean;
}

/** The last look before a sale is stored: its totals have to follow from its lines. */
export function assertTransactionTotals(stated: StatedTotals): true {
  const { items, subtotal, discountTotal, serviceChargeTotal = 0, taxTotal, total, taxInclusive } = stated;
  const mismatch = (what: string, expected: number, received: number) =>
    new Error(
      `Transaction ${what} mismatch: expected ${expected.toFixed(2)}, received ${received.toFixed(2)}.`,
    );
  const linesSubtotal = roundMoney(items.reduce((sum, { price, qty }) => sum + price * qty, 0));
  // Many weighed lines, each to the centavo, may be some centavos off the sum that is rounded once.
  if (!isSameMoney(linesSubtotal, subtotal) && !isSameMoney(subtotalOf(items), subtotal)) {
    throw mismatch('subtotal', linesSubtotal, subtotal);
  }
  const addedTax = taxInclusive ? 0 : taxTotal;
  const expectedTotal = roundMoney(subtotal - discountTotal + serviceChargeTotal + addedTax);
  if (!isSameMoney(expectedTotal, total)) throw mismatch('total', expectedTotal, total);
  return true;
}

export const isPaidInCash = ({ payments }: SaleTransaction): boolean =>
  payments.some(({ method }) => method === 'cash');

/** The sale with the cash that was handed over, and the change. `tendered` is all that the customer gave, in whatever way. */
export function withTender(sale: SaleTransaction, tendered: number): SaleTransaction {
  if (!isPaidInCash(sale)) return sale;
  const changeGiven = roundMoney(tendered - sale.total);
  const inCash = sale.payments.reduce(
    (sum, { method, amount }) => (method === 'cash' ? sum + amount : sum),
    0,
  );
  return { ...sale, amountTendered: roundMoney(inCash + changeGiven), changeGiven };
}

import { costOfLine } from '@/apps/korvel/offline/inventory/recipes/uses';
import { paidAheadOf, posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import { takesCode } from '@/apps/korvel/offline/pos/paymentMethods';
import { paidBackThrough } from '@/apps/korvel/offline/sales/receivables';
import { DEPOSIT, isCharge } from '@/apps/korvel/offline/sales/transactionTotals';
import type {
  RefundLineAllocation,
  RefundTenderAllocation,
  SaleTransaction,
  TransactionItem,
  TransactionPayment,
  TransactionRefund,
} from '@/apps/korvel/offline/sales/types';
import { isSameMoney, MONEY_TOLERANCE, roundMoney } from '@/platform/values/money';
import type { Approval } from './whoMayVoid';

export interface RefundLine {
  transactionItemId: string;
  /** In the line's sale unit. */
  quantity: number;
  /** For money that was paid ahead: so much of it, whatever part of the line that is. */
  amount?: number;
  restock: boolean;
  returnCondition?: string;
}

export interface RefundRequest {
  transactionId: string;
  /** One key refunds once. */
  idempotencyKey: string;
  reason: string;
  lines: readonly RefundLine[];
  /** Absent: back through the sale's own tenders. */
  tenderAllocations?: readonly RefundTenderAllocation[];
  approval: Approval;
  deviceId?: string;
}

/** Weighed goods have three decimals. */
const QUANTITY_TOLERANCE = 0.000_001;
const roundQuantity = (quantity: number) => Math.round(quantity * 1_000_000) / 1_000_000;

/** So much of money that was paid ahead, as a line of its refund. */
export const partOfDeposit = (
  { items, total }: Pick<SaleTransaction, 'items' | 'total'>,
  amount: number,
): RefundLine[] =>
  items
    .filter(isReturnable)
    .slice(0, 1)
    .map(({ id, qty }) => ({
      transactionItemId: id,
      quantity: total > 0 ? (qty * amount) / total : qty,
      amount,
      restock: false,
    }));

/** Answers how many of a line are left after the refunds so far. */
export function remainingQuantity(item: TransactionItem, refunds: readonly TransactionRefund[]): number {
  const refunded = refunds
    .flatMap(({ lineAllocations }) => lineAllocations)
    .reduce((sum, line) => (line.transactionItemId === item.id ? sum + line.quantity : sum), 0);
  return Math.max(0, roundQuantity(item.qty - refunded));
}

/** Discounts, deposits and roundings stand among the lines, too. They go back with the goods, and not by themselves. */
export const isReturnable = ({ lineTotal, catalogItemId }: TransactionItem): boolean =>
  lineTotal >= 0 && catalogItemId !== 'checkout-fee:rounding';

/**
 * Whether its goods were paid before, all or in part. The receipt of that gives the money back, and this one the goods, however little
 * it took itself.
 */
export const wasPaidAhead = ({ items }: Pick<SaleTransaction, 'items'>): boolean =>
  items.some(({ productId }) => productId === DEPOSIT);

const sumOf = (list: ReadonlyArray<{ amount: number }>) =>
  roundMoney(list.reduce((sum, { amount }) => sum + amount, 0));

/**
 * Answers what was paid for each line: less its own discount, and of goods with their share of all that holds for the whole sale. A fee
 * was paid as it stands.
 */
export function paidForLines(
  sale: Pick<SaleTransaction, 'items' | 'additionalCharges' | 'total'>,
): (id: string) => number {
  const { items, additionalCharges = [], total } = sale;
  const paidFor = new Map<string, number>();
  const worth = new Map<string, number>();
  for (const item of items.filter(isReturnable)) {
    const own = additionalCharges.filter(
      ({ amount, catalogItemId }) => amount < 0 && catalogItemId === posCartLineKey(item),
    );
    (isCharge(item) ? paidFor : worth).set(item.id, Math.max(0, item.lineTotal + sumOf(own)));
  }
  const sumUp = (amounts: ReadonlyMap<string, number>) =>
    [...amounts.values()].reduce((sum, amount) => sum + amount, 0);
  const worthOfGoods = sumUp(worth);
  // Money that was paid ahead was for these goods as well; its own receipt gives it back.
  const paid = total + paidAheadOf(sale);
  const ratio = worthOfGoods > 0 ? Math.max(0, paid - sumUp(paidFor)) / worthOfGoods : 1;
  for (const [id, amount] of worth) paidFor.set(id, amount * ratio);
  return (id) => paidFor.get(id) ?? 0;
}

/**
 * Answers how much customers got back beyond what they had paid. No till does that by itself: two of them
 * have taken the sale back, neither hearing of the other.
 */
export const paidBackTwice = (
  { status, total }: Pick<SaleTransaction, 'status' | 'total'>,
  refunds: ReadonlyArray<{ amount: number }>,
): number => Math.max(0, roundMoney(sumOf(refunds) - (status === 'voided' ? 0 : total)));

/** So many of an item, as a line of the refund with which they come back. */
function allocationOf(
  item: TransactionItem,
  {
    quantity,
    amount,
    restock,
    returnCondition,
  }: Omit<RefundLine, 'transactionItemId' | 'amount'> & { amount: number },
): RefundLineAllocation {
  const { id: transactionItemId, productId, variantId, name, qty } = item;
  const cost = costOfLine(item);
  return {
    transactionItemId,
    productId,
    variantId,
    name,
    quantity,
    amount: roundMoney(amount),
    ...(cost !== undefined && qty > 0 && { cost: roundMoney((cost * quantity) / qty) }),
    restock,
    returnCondition: returnCondition ?? (restock ? 'resellable' : 'not_returned'),
  };
}

function allocateLines(
  sale: SaleTransaction,
  refunds: readonly TransactionRefund[],
  lines: readonly RefundLine[],
): RefundLineAllocation[] {
  if (lines.some(({ quantity }) => !(Number.isFinite(quantity) && quantity > 0))) {
    throw new Error('Refund quantities must be greater than zero.');
  }
  if (new Set(lines.map(({ transactionItemId }) => transactionItemId)).size < lines.length) {
    throw new Error('A refund line was selected more than once.');
  }
  const paidFor = paidForLines(sale);
  return lines.map(({ transactionItemId, amount, ...line }) => {
    const { quantity } = line;
    const item = sale.items.find((each) => each.id === transactionItemId && isReturnable(each));
    if (!item) throw new Error('A selected refund item does not belong to this transaction.');
    const remaining = remainingQuantity(item, refunds);
    if (quantity > remaining + QUANTITY_TOLERANCE) {
      throw new Error(`${item.name} only has ${remaining} refundable quantity remaining.`);
    }
    const unitAmount = item.qty > 0 ? paidFor(item.id) / item.qty : 0;
    const allocation = allocationOf(item, { ...line, amount: amount ?? unitAmount * quantity });
    return amount === undefined ? allocation : { ...allocation, isMoney: true };
  });
}

/**
 * Gives money back through the tenders of the sale, in their order, each up to what it has paid. Codes come
 * last: what goes back to one can be paid with again, but few keep a card that was used up.
 */
function allocateTenders(
  sale: SaleTransaction,
  refunds: readonly TransactionRefund[],
  amount: number,
): RefundTenderAllocation[] {
  let left = amount;
  const isCode = ({ method }: TransactionPayment) => Number(takesCode(method));
  const inOrder = sale.payments.toSorted((a, b) => isCode(a) - isCode(b));
  const allocations = inOrder.flatMap((payment) => {
    const available = roundMoney(Math.max(0, payment.amount - paidBackThrough(payment, refunds)));
    const take = roundMoney(Math.min(left, available));
    if (take <= 0) return [];
    left = roundMoney(left - take);
    const { method, intentId, referenceNumber } = payment;
    return [{ method, amount: take, originalIntentId: intentId, referenceNumber }];
  });
  if (left > MONEY_TOLERANCE) {
    throw new Error('The original tenders do not have enough refundable balance.');
  }
  return allocations;
}

export interface PlannedRefund {
  amount: number;
  refundedTotal: number;
  isFull: boolean;
  lineAllocations: RefundLineAllocation[];
  tenderAllocations: RefundTenderAllocation[];
}

/**
 * Works out what a refund pays back and how, or why it can't be made. `refunds` are the sale's own so far.
 */
export function planRefund(
  sale: SaleTransaction,
  refunds: readonly TransactionRefund[],
  request: Pick<RefundRequest, 'lines' | 'tenderAllocations'>,
): PlannedRefund {
  if (sale.status === 'voided') throw new Error('A voided transaction cannot be refunded.');
  if (sale.status === 'refunded') throw new Error('This transaction is already fully refunded.');
  const lineAllocations = allocateLines(sale, refunds, request.lines);
  const alreadyRefunded = sumOf(refunds);
  const remainingAmount = roundMoney(Math.max(0, sale.total - alreadyRefunded));
  const isCounted = request.lines.every((line) => line.amount === undefined);
  const isRest = (item: TransactionItem) => {
    const taken =
      lineAllocations.find(({ transactionItemId }) => transactionItemId === item.id)?.quantity ?? 0;
    return Math.abs(remainingQuantity(item, refunds) - taken) <= QUANTITY_TOLERANCE;
  };
  const takesAll = isCounted && sale.items.filter(isReturnable).every(isRest);
  // The last refund absorbs whatever rounding has left, and earlier ones may have been rounded up more often than down.
  const amount = takesAll ? remainingAmount : Math.min(remainingAmount, sumOf(lineAllocations));
  const isOfGoods = isCounted && wasPaidAhead(sale);
  if (amount <= 0 && !(isOfGoods && sumOf(lineAllocations) > 0)) {
    throw new Error('Refund amount exceeds the remaining refundable transaction amount.');
  }
  const tenderAllocations = request.tenderAllocations?.length
    ? request.tenderAllocations.map((tender) => ({ ...tender, amount: roundMoney(tender.amount) }))
    : allocateTenders(sale, refunds, amount);
  if (tenderAllocations.some((tender) => !(Number.isFinite(tender.amount) && tender.amount > 0))) {
    throw new Error('Refund tender amounts must be greater than zero.');
  }
  const tendered = sumOf(tenderAllocations);
  if (!isSameMoney(tendered, amount)) {
    throw new Error(`Refund tenders ${tendered.toFixed(2)} do not match refund amount ${amount.toFixed(2)}.`);
  }
  const refundedTotal = roundMoney(alreadyRefunded + amount);
  const isFull = refundedTotal >= roundMoney(sale.total) && (takesAll || !isOfGoods);
  return { amount, refundedTotal, isFull, lineAllocations, tenderAllocations };
}

import type { OrderType } from '@/apps/korvel/offline/pos/types';
import { CENTAVO_TOLERANCE } from '@/platform/values/money';
import { searchForm } from '@/platform/values/searchForm';
import { roofingReceivableSummary } from './receivables';
import type { SaleTransaction, TransactionItem, TransactionRefund } from './types';

// Sales and refunds are found by these words. Each text stands between bars, so that a whole one can be asked
// for as well as a part of it, and the names of people begin with what they are.

const between = (texts: ReadonlyArray<string | undefined>): string =>
  `|${[...new Set(texts.map((text) => searchForm(text)).filter(Boolean))].join('|')}|`;

/** The marks by which entries can be narrowed, and how they stand among the entry's words. */
export interface SaleMarks {
  is: 'sale' | 'void' | 'refund';
  /** The customer's id. */
  id: string;
  customer: string;
  project: string;
  technician: string;
  paid: 'whole' | 'part' | 'nothing' | 'check' | 'bounced';
  by: 'pickup' | 'delivery';
  type: OrderType;
}

export const saleMark = <Kind extends keyof SaleMarks>(kind: Kind, value: SaleMarks[Kind]): string =>
  `${kind}:${searchForm(value)}`;

const named = (kind: keyof SaleMarks, name: string | undefined) =>
  name?.trim() ? saleMark(kind, name) : undefined;

/** The technicians of its lines, each once. */
export const transactionTechnicianNames = ({ items }: Pick<SaleTransaction, 'items'>): string[] => [
  ...new Set(
    items
      .flatMap(({ technicianAssignments = [] }) => technicianAssignments)
      .map(({ employeeName }) => employeeName?.trim())
      .filter((name) => name !== undefined && name !== ''),
  ),
];

export const searchTextOfSale = (sale: SaleTransaction): string =>
  between([
    sale.receiptNumber,
    sale.transactionNumber,
    sale.operationalOrderNumber,
    sale.advanceOrderNumber,
    sale.cateringBookingNumber,
    sale.total.toFixed(2),
    ...sale.items.flatMap(({ name, note }: TransactionItem) => [name, note]),
    ...sale.payments.map(({ method }) => method.replaceAll('_', ' ')),
    named('customer', sale.customerName) ?? 'Walk-in Customer',
    named('id', sale.customerId),
    named('project', sale.projectName),
    ...transactionTechnicianNames(sale).map((name) => named('technician', name)),
    sale.note,
  ]);

/** The words by which a refund is found, beside the text of its sale. */
export const searchTextOfRefund = (refund: TransactionRefund): string =>
  between([
    refundNumber(refund),
    refund.amount.toFixed(2),
    ...refund.tenderAllocations.map(({ method }) => method.replaceAll('_', ' ')),
    refund.reason,
  ]);

/** "REF-20260301-AB12CD" */
export function refundNumber({ id, createdAt }: Pick<TransactionRefund, 'id' | 'createdAt'>): string {
  const day = (createdAt ?? '').slice(0, 10).replaceAll('-', '') || 'REFUND';
  const letters =
    id
      .replace(/[^A-Za-z0-9]/g, '')
      .slice(-6)
      .toUpperCase() || 'LOCAL';
  return `REF-${day}-${letters}`;
}

/** The states that lists are narrowed to. Only hardware stores ask how a sale was paid and how it leaves. */
export function marksOfSale(sale: SaleTransaction): string {
  const is = sale.status === 'voided' ? 'void' : sale.transactionKind === 'reward_claim' ? undefined : 'sale';
  const state = is && saleMark('is', is);
  const type = saleMark('type', sale.orderType ?? 'dine_in');
  if (sale.businessVertical !== 'hardware') return between([state, type]);
  const by = saleMark('by', sale.orderType === 'delivery' || sale.deliveryAddress ? 'delivery' : 'pickup');
  // A sale that was taken back is owed by nobody.
  if (sale.status === 'voided' || sale.status === 'refunded') return between([state, type, by]);
  const { collected, pendingChecks, failedChecks, balance } = roofingReceivableSummary(sale);
  const [isCollected, isPending, isLost, isOwed] = [collected, pendingChecks, failedChecks, balance].map(
    (amount) => amount > CENTAVO_TOLERANCE,
  );
  return between([
    state,
    type,
    by,
    isOwed ? undefined : saleMark('paid', 'whole'),
    isOwed && isCollected ? saleMark('paid', 'part') : undefined,
    isOwed && !isCollected && !isPending && !isLost ? saleMark('paid', 'nothing') : undefined,
    isPending ? saleMark('paid', 'check') : undefined,
    isLost ? saleMark('paid', 'bounced') : undefined,
  ]);
}

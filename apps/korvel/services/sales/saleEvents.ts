import { paidAheadOf } from '@/apps/korvel/offline/pos/cartTotals';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

// What happens to sales, in the words of the timeline and of the notices alike.

/** The trail tells the timeline of it. */
export const SALE_VOIDED = 'Sale voided';
/** Told by the trail where the refund itself is not. */
export const REFUNDED = 'Refund';

const paidBy = (tenders: ReadonlyArray<{ method: string }>) =>
  [...new Set(tenders.map(({ method }) => paymentMethodLabel(method)))].join('/');

const metaOf = (sale: SaleTransaction): ActivityEvent['meta'] => ({
  receiptNo: sale.receiptNumber,
  transactionNumber: sale.transactionNumber,
  amount: sale.total,
  itemCount: sale.items.length,
  paymentMethod: paidBy(sale.payments),
});

const { green, red, orange } = activityColors;

/** Whoever fetches a load that was paid before pays nothing: a sale of ₱0.00 reads like a mistake. */
function worthOf(sale: SaleTransaction): string {
  const ahead = paidAheadOf(sale);
  return sale.total === 0 && ahead > 0
    ? fillText('{amount} paid before', { amount: formatPeso(ahead) })
    : formatPeso(sale.total);
}

export const activityOfSale = (sale: SaleTransaction): ActivityEvent => ({
  id: `sale_${sale.id}`,
  type: 'sale',
  category: 'sales',
  title: joined(
    sale.transactionKind === 'reward_claim' ? 'Reward given' : 'Sale',
    sale.status === 'voided' && 'voided',
  ),
  description: joined(
    worthOf(sale),
    paidBy(sale.payments),
    sale.receiptNumber,
    sale.markedDown !== undefined &&
      fillText('{amount} off the prices', { amount: formatPeso(sale.markedDown) }),
  ),
  color: sale.status === 'voided' ? red : green,
  createdAt: sale.createdAt,
  sourceId: sale.id,
  meta: metaOf(sale),
});

/** `receiptNo`: that of its sale. */
export const activityOfRefund = (refund: TransactionRefund, receiptNo?: string): ActivityEvent => ({
  id: `refund_${refund.id}`,
  type: 'refund',
  category: 'sales',
  title: REFUNDED,
  description: joined(formatPeso(refund.amount), paidBy(refund.tenderAllocations), receiptNo, refund.reason),
  color: orange,
  createdAt: refund.createdAt,
  sourceId: refund.transactionId,
  meta: { receiptNo, amount: refund.amount, reason: refund.reason, authorizedBy: refund.authorizedBy },
});

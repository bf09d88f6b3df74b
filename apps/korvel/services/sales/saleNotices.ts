import {
  inBursts,
  type Notice,
  type NoticeSource,
  newestBy,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { voidPaidAgain } from '@/apps/korvel/services/cash/cashMovements';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { activityOfRefund, SALE_VOIDED } from './saleEvents';

const MOST = 40;

const routeOf = (receipt: string) => `/korvel/transactions?receipt=${encodeURIComponent(receipt)}`;

function noticeOfVoid(sale: SaleTransaction): Notice {
  const { id, total, receiptNumber, cashierName, voidReason, voidedAt, updatedAt } = sale;
  return {
    id: stableId('sale-voided', id),
    category: 'sales',
    priority: 'warning',
    title: SALE_VOIDED,
    message: joined(cashierName, formatPeso(total), voidReason),
    relatedRoute: routeOf(receiptNumber),
    relatedEntityId: id,
    createdAt: voidedAt ?? updatedAt,
    details: { user: cashierName, module: 'Sales' },
    subject: joined(cashierName, formatPeso(total)),
  };
}

/** Somebody has to find out who has the money. */
const noticeOfTooMuch = (of: Notice, paidAgain: number): Notice => ({
  ...of,
  id: stableId('paid-back-again', of.id),
  title: 'Paid too much',
  message: fillText('Two tills took this sale back: {amount} too much was paid back.', {
    amount: formatPeso(paidAgain),
  }),
});

function noticeOfRefund(refund: TransactionRefund, receipt = ''): Notice {
  const { title, description, createdAt, sourceId } = activityOfRefund(refund);
  return {
    id: stableId('sale-refunded', refund.id),
    category: 'sales',
    priority: 'warning',
    title,
    message: joined(description, receipt),
    relatedRoute: receipt ? routeOf(receipt) : '/korvel/transactions',
    relatedEntityId: sourceId,
    createdAt,
    details: { module: 'Sales' },
    subject: joined(formatPeso(refund.amount), refund.reason),
  };
}

/**
 * Tells what was taken back of sales. A sale as such is no news: hundreds a day would bury everything else.
 */
export const saleNotices: NoticeSource = {
  for: ['transactions.view', 'reports.view'],
  domains: ['transactions'],
  async list(branch) {
    const [voided, refunds] = await Promise.all([
      salesLedger.find(branch, {
        ...newestBy('created_at', MOST),
        where: "status = 'voided' AND created_at >= ?",
      }),
      refundsLedger.find(branch, newestBy('created_at', MOST)),
    ]);
    const refunded = await salesLedger.getMany(
      branch,
      refunds.map(({ transactionId }) => transactionId),
    );
    const receipts = new Map(refunded.map(({ id, receiptNumber }) => [id, receiptNumber]));
    const voidedAgain = await Promise.all(
      voided.map(async (sale) => ({ of: noticeOfVoid(sale), paidAgain: await voidPaidAgain(sale) })),
    );
    const refundedAgain = refunds.map((refund) => ({
      of: noticeOfRefund(refund, receipts.get(refund.transactionId)),
      paidAgain: roundMoney(refund.amount - (refund.due ?? refund.amount)),
    }));
    return [
      ...[...voidedAgain, ...refundedAgain].flatMap(({ of, paidAgain }) =>
        paidAgain > 0 ? noticeOfTooMuch(of, paidAgain) : [],
      ),
      ...inBursts(voided.map(noticeOfVoid), (count) => fillText('{count} sales were voided', { count })),
      ...inBursts(
        refunds.map((refund) => noticeOfRefund(refund, receipts.get(refund.transactionId))),
        (count) => fillText('{count} refunds', { count }),
      ),
    ];
  },
};

import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { moveVoidedCash } from '@/apps/korvel/services/cash/cashMovements';
import { unitOfDevice } from '@/apps/korvel/services/cash/tillOfDevice';
import { onUtang } from '@/apps/korvel/services/customers/creditRules';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { takeBackRewards } from '@/apps/korvel/services/customers/saleRewards';
import { returnRefundedStock, returnVoidedStock } from '@/apps/korvel/services/inventory/saleStock';
import { verticalPosService } from '@/apps/korvel/services/kitchen/verticalPosService';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { voidAuditService } from '@/apps/korvel/services/settings/voidAuditService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import type { RefundLine } from './rules/refunds';
import { type IssuedRefund, issueRefund, voidTransaction } from './saleChanges';

/** Whoever sells may take back what their own branch has sold; a PIN is asked for before. */
async function requireSeller({ businessId, branchId }: SaleTransaction) {
  const session = await requireRight('pos.use');
  if (session.businessId !== businessId || session.branchId !== branchId) {
    throw new UserActionError('This sale belongs to another branch.');
  }
  return session;
}

/** Of a kitchen's order goes back what is not made yet. */
async function putBack(voided: SaleTransaction, reason: string, together: Together): Promise<void> {
  const { businessId, branchId, operationalOrderId: orderId = '', voidedBy: createdBy } = voided;
  const order = { businessId, branchId, orderId, createdBy };
  const known = orderId ? await verticalPosService.getOrder(order, together) : undefined;
  // Two tills that were apart were paid for it: the other sale still stands.
  if (known?.transactionId && known.transactionId !== voided.id) return;
  if (known) {
    await verticalPosService.cancelOrder({ ...order, reason, isVoidedSale: true }, together);
  } else await returnVoidedStock(voided, together);
}

/** Takes a sale back with its stock and its utang, and enters that in the void log: all of it or nothing. */
export async function voidSale(
  sale: SaleTransaction,
  reason: string,
  authorizedBy: string,
): Promise<SaleTransaction> {
  const { userId } = await requireSeller(sale);
  const ownTill = await unitOfDevice();
  return voidTransaction(
    sale.businessId,
    sale.id,
    { reason, voidedBy: userId, authorizedBy },
    async (voided, together) => {
      await putBack(voided, reason, together);
      await moveVoidedCash(voided, ownTill, together);
      if (voided.advanceOrderId) await advanceOrderService.takeBackSale(voided, together);
      const utang = { cause: 'void', amount: onUtang(voided), reason, createdBy: userId };
      await creditService.returnPosSale(voided, utang, together);
      const rewards = { saleId: voided.id, cause: `void:${voided.id}`, amount: voided.total, reason };
      await takeBackRewards(voided, rewards, together);
      const { id, businessId, branchId, transactionNumber, receiptNumber, total, payments, items } = voided;
      await voidAuditService.recordVoid(
        {
          businessId,
          branchId,
          transactionId: id,
          transactionNumber,
          receiptNo: receiptNumber || transactionNumber,
          reason,
          authorizedBy,
          cashierUserId: userId,
          timestamp: voided.voidedAt ?? voided.updatedAt,
          amount: total,
          paymentMethods: payments.map(({ method }) => method),
          itemCount: items.length,
          items: items.map(({ name, qty, price }) => ({ name, qty, price })),
        },
        together,
      );
    },
  );
}

export interface GoodsReturn {
  /** In the units of their lines, by the lines' ids. */
  quantities: Readonly<Record<string, number>>;
  reason: string;
  /** The goods can be sold again. */
  restock: boolean;
}

export const returnedLines = (
  { items }: Pick<SaleTransaction, 'items'>,
  { quantities, restock }: Pick<GoodsReturn, 'quantities' | 'restock'>,
): RefundLine[] =>
  items.flatMap(({ id }) => {
    const quantity = quantities[id] ?? 0;
    const returnCondition = restock ? 'resellable' : 'not_returned';
    return quantity > 0 ? [{ transactionItemId: id, quantity, restock, returnCondition }] : [];
  });

/** Pays back what customers bring back, and puts it on the shelf again. */
export async function returnGoods(sale: SaleTransaction, goods: GoodsReturn): Promise<IssuedRefund> {
  const { userId } = await requireSeller(sale);
  const lines = returnedLines(sale, goods);
  const content = lines.map((line) => `${line.transactionItemId}:${line.quantity}:${Number(line.restock)}`);
  return issueRefund(
    sale.businessId,
    {
      transactionId: sale.id,
      // Of the sale as it was on screen: a second press pays back nothing more.
      idempotencyKey: `refund-return:${sale.id}:${sale.updatedAt}:${content.join('|')}`,
      lines,
      reason: goods.reason,
      createdBy: userId,
      authorizedBy: 'Manager authorization',
    },
    async (refund, together) => {
      await returnRefundedStock(refund, sale, together);
      await advanceOrderService.takeBackDeposit(sale, refund, together);
      const { id: cause, amount, tenderAllocations, reason, createdBy } = refund;
      const utang = { cause, amount: onUtang({ payments: tenderAllocations }), reason, createdBy };
      await creditService.returnPosSale(sale, utang, together);
      await takeBackRewards(sale, { saleId: sale.id, cause, amount, reason }, together);
    },
  );
}

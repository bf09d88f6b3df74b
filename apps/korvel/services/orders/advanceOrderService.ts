import { operationalOrders } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import { type AdvanceOrder, advanceOrders, isWaiting } from '@/apps/korvel/offline/orders/advanceOrders';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/records';
import { type Together, within, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { isOpen } from '@/apps/korvel/services/kitchen/orderRules';
import { paidAheadOf, sumOfCharges } from '@/apps/korvel/services/pos/cart/checkoutCharges';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { CENTAVO_TOLERANCE, formatPeso, isSameMoney, roundMoney } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { randomLetters } from '@/platform/values/randomLetters';
import { paidOf, withDeposit } from './advanceOrderRules';

interface Branch {
  businessId: string;
  branchId: string;
}

/** What is ordered, for whom and when. */
export type AdvanceOrderContent = Omit<
  AdvanceOrder,
  | 'id'
  | 'orderNumber'
  | 'orderDate'
  | 'kitchenOrderId'
  | 'payments'
  | 'revision'
  | 'revisions'
  | 'status'
  | 'createdAt'
  | 'updatedAt'
>;

async function orderOf(branch: Branch, id: string, together: Together): Promise<AdvanceOrder> {
  const order = await advanceOrders.get(branch, id, together);
  if (order?.branchId !== branch.branchId) {
    throw new UserActionError('This advance order is no longer available.');
  }
  return order;
}

async function save(order: AdvanceOrder, together: Together): Promise<AdvanceOrder> {
  const [saved = order] = await advanceOrders.save([order], together);
  return saved;
}

/** The kitchen's order is the bill in the end: what was paid ahead comes off there, and nothing that went back. */
async function saveWithBill(order: AdvanceOrder, together: Together): Promise<void> {
  const saved = await save(order, together);
  const bill = await operationalOrders.get(saved, saved.kitchenOrderId, together);
  if (!bill || !isOpen(bill)) return;
  const additionalCharges = withDeposit(bill.additionalCharges, saved);
  const total = roundMoney(
    (bill.total ?? 0) + sumOfCharges(additionalCharges) - sumOfCharges(bill.additionalCharges ?? []),
  );
  await operationalOrders.save([{ ...bill, additionalCharges, total }], together);
}

const paymentIdOf = (of: { id: string }, index: number) => `${of.id}-${index}`;

/** "ADV-20261223-9F2KQ7": to be read out over the phone. */
export const newAdvanceOrderNumber = (): string =>
  `ADV-${philippineBusinessDate().replaceAll('-', '')}-${randomLetters(6).toUpperCase()}`;

/** What customers have ordered for another day, and paid of it. */
export const advanceOrderService = {
  /** Those that still have to be handed over, the next one first. */
  list: (branch: Branch): Promise<AdvanceOrder[]> =>
    advanceOrders.find(branch, {
      where: 'is_waiting = 1',
      order: 'ready_at',
      limit: 500,
    }),

  get: (branch: Branch, id: string): Promise<AdvanceOrder | undefined> => advanceOrders.get(branch, id),

  /** Stored with the sale of its deposit, so that there is neither without the other. */
  create: (
    content: AdvanceOrderContent & Pick<AdvanceOrder, 'id' | 'orderNumber'>,
    deposit: SaleTransaction,
    together: Together,
  ): Promise<AdvanceOrder> =>
    save(
      {
        ...content,
        orderDate: philippineBusinessDate(),
        kitchenOrderId: newUuid(),
        payments: deposit.payments.map(({ method, amount, referenceNumber, check }, index) => ({
          id: paymentIdOf(deposit, index),
          method,
          amount,
          referenceNumber,
          check,
          transactionId: deposit.id,
          createdAt: deposit.createdAt,
        })),
        revision: 1,
        status: 'pending',
        createdAt: deposit.createdAt,
        updatedAt: '',
      },
      together,
    ),

  /** What was paid stays paid. */
  revise: (id: string, content: AdvanceOrderContent, together?: Together): Promise<AdvanceOrder> =>
    within(together, async (all) => {
      const order = await orderOf(content, id, all);
      if (!isWaiting(order) || order.status !== 'pending') {
        throw new UserActionError(
          'Closed or released advance orders cannot be edited. Use a return or a new order.',
        );
      }
      const paid = paidOf(order);
      if (roundMoney(content.total) < paid) {
        throw new UserActionError(
          fillText('The new total cannot be below the {amount} that was paid already.', {
            amount: formatPeso(paid),
          }),
        );
      }
      const revision = order.revision + 1;
      const change = {
        id: newUuid(),
        revision,
        changedAt: new Date().toISOString(),
        changedBy: content.createdBy,
        previousTotal: order.total,
        newTotal: content.total,
      };
      const { createdBy } = order;
      const revisions = [...(order.revisions ?? []), change];
      return save({ ...order, ...content, createdBy, revision, revisions }, all);
    }),

  /** Handed over and paid by this sale: once, whoever hands it over. */
  complete: async (sale: SaleTransaction, together: Together): Promise<void> => {
    const order = await orderOf(sale, sale.advanceOrderId ?? '', together);
    if (!isWaiting(order)) throw new UserActionError('This advance order was closed on another device.');
    if (!isSameMoney(paidAheadOf(sale), Math.max(0, paidOf(order)), CENTAVO_TOLERANCE)) {
      throw new UserActionError('What was paid ahead has changed. Open this order again, then charge it.');
    }
    await save({ ...order, status: 'completed', transactionId: sale.id }, together);
  },

  /** After one of its sales was voided: money that went back is owed again, and goods that came back are still wanted. */
  takeBackSale: async (sale: SaleTransaction, together: Together): Promise<void> => {
    const order = await advanceOrders.get(sale, sale.advanceOrderId ?? '', together);
    if (!order) return;
    const payments = order.payments.filter(({ transactionId }) => transactionId !== sale.id);
    const isReopened = order.transactionId === sale.id;
    if (order.transactionId && !isReopened) {
      // The goods are gone for what was left to pay: with the deposit back they would be half a gift.
      throw new UserActionError(
        'This order was handed over. Void that sale first, or refund what came back.',
      );
    }
    // The kitchen made it once and is not told again by itself; whoever hands it over does that with another sale.
    const reopened = { status: 'ready', transactionId: null, kitchenOrderId: newUuid() } as const;
    await saveWithBill({ ...order, payments, ...(isReopened && reopened) }, together);
  },

  /** What went back of a deposit is owed again. */
  takeBackDeposit: async (
    { advanceOrderId = '', advanceOrderPaymentKind: kind }: SaleTransaction,
    refund: TransactionRefund,
    together: Together,
  ): Promise<void> => {
    const order = kind === 'deposit' && (await advanceOrders.get(refund, advanceOrderId, together));
    if (!order) return;
    const { transactionId, createdAt } = refund;
    const back = refund.tenderAllocations.map(({ method, amount }, index) => ({
      id: paymentIdOf(refund, index),
      method,
      amount: -amount,
      transactionId,
      createdAt,
    }));
    await saveWithBill({ ...order, payments: [...order.payments, ...back] }, together);
  },

  /** A check that has bounced pays for nothing, also not for what was ordered. */
  reconcileTransactionChecks: async (sale: SaleTransaction, together: Together): Promise<void> => {
    const order = await advanceOrders.get(sale, sale.advanceOrderId ?? '', together);
    if (!order) return;
    const checks = new Map(sale.payments.map(({ check }, index) => [paymentIdOf(sale, index), check]));
    const payments = order.payments.map((payment) => {
      const check = checks.get(payment.id);
      return check ? { ...payment, check } : payment;
    });
    await saveWithBill({ ...order, payments }, together);
  },

  async cancel(branch: Branch, id: string, reason: string): Promise<AdvanceOrder> {
    await requireRight('pos.use');
    return writeTogether(async (all) => {
      const order = await orderOf(branch, id, all);
      if (order.transactionId) {
        throw new UserActionError('This advance order was handed over. Void its sale instead.');
      }
      return save({ ...order, status: 'cancelled', cancelReason: reason.trim() }, all);
    });
  },
};

import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { CartLine, CheckoutCharge } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { CENTAVO_TOLERANCE, formatPeso, roundMoney } from '@/platform/values/money';
import { randomLetters } from '@/platform/values/randomLetters';
import { searchForm } from '@/platform/values/searchForm';
import { type AdvanceOrder, advanceOrderOf } from './advanceOrder';
import { isFulfilledByRelease } from './advanceOrderFulfillment';
import { type Branch, changeOrder, findOrder, type OrderRef } from './changeOrder';
import { changesOf, detailsToChange, type GivenDetails, type OrderCart } from './orderCart';
import { RELEASED } from './reviseOrder';
import { verticalPosService } from './verticalPosService';

/** The content of an order: what is ordered, for whom and when. */
export interface AdvanceOrderContent extends Branch {
  vertical: BusinessVerticalId;
  cart: readonly CartLine[];
  additionalCharges: readonly CheckoutCharge[];
  details: GivenDetails & Required<Pick<GivenDetails, 'customerId' | 'customerName' | 'readyAt'>>;
  createdBy?: string;
}

/** "ADV-20261223-9F2KQ7": to be read out over the phone. */
export const newAdvanceOrderNumber = (): string =>
  `ADV-${philippineBusinessDate().replaceAll('-', '')}-${randomLetters(6).toUpperCase()}`;

export type AdvanceOrderList = 'waiting' | 'done' | 'cancelled';

const LISTS: Readonly<Record<AdvanceOrderList, string>> = {
  waiting: 'is_open = 1',
  done: "is_open = 0 AND order_status <> 'voided'",
  cancelled: "list = 'voided'",
};

/** Fails with what speaks against a change. Asked before a reward is used up for it, and again where it is stored. */
export function requireChangeable(order: Order | undefined): Order {
  if (!order) throw new UserActionError('This advance order is no longer available.');
  if (!readOrder(order).isOpen || order.releases.length > 0) throw new UserActionError(RELEASED);
  return order;
}

export function requireCovered(total: number, paid: number): void {
  if (total + CENTAVO_TOLERANCE >= paid) return;
  throw new UserActionError(
    fillText(
      'The revised total cannot be below payments already received ({amount}). Record a refund or credit first.',
      { amount: formatPeso(paid) },
    ),
  );
}

/** Orders for another day, and what customers have paid of them. */
export const advanceOrderService = {
  /** The orders that still have to be handed over, the next one first. */
  async list(branch: Branch): Promise<AdvanceOrder[]> {
    const query = { where: "is_open = 1 AND kind = 'advance'", order: 'due_at', limit: 500 };
    return (await orders.find(branch, query)).map(advanceOrderOf);
  },

  /** A page of orders: the next one first, and of those that are over the last one. */
  async page(
    { show, search, ...branch }: Branch & { show: AdvanceOrderList; search?: string },
    page: { after?: string | null; limit?: number } = {},
  ): Promise<RecordPage<AdvanceOrder>> {
    const { records, next } = await orders.page(branch, {
      where: `kind = 'advance' AND ${LISTS[show]}`,
      search: searchForm(search),
      by: 'due_at',
      descending: show !== 'waiting',
      ...page,
    });
    return { records: records.map(advanceOrderOf), next };
  },

  /**
   * Adds up what was paid ahead for the orders that still have to be handed over, and what is left to pay.
   */
  async sums(branch: Branch): Promise<{ deposits: number; balance: number }> {
    const [sums] = await orders.select<{ deposits: number; balance: number }>(
      'total(total - balance) AS deposits, total(max(balance, 0)) AS balance',
      branch,
      { where: "is_open = 1 AND kind = 'advance'" },
    );
    return { deposits: roundMoney(sums?.deposits ?? 0), balance: roundMoney(sums?.balance ?? 0) };
  },

  async get(branch: Branch, orderId: string): Promise<AdvanceOrder | undefined> {
    const order = await findOrder({ ...branch, orderId });
    // A quotation of a store is ordered as well: bought for its customer, paid and handed out in the same
    // way.
    const isQuoted = order?.kind === 'quotation' && isFulfilledByRelease(order);
    return order?.kind === 'advance' || isQuoted ? advanceOrderOf(order) : undefined;
  },

  /** Stored with the sale of its deposit, so that there is neither without the other. */
  async create(
    content: AdvanceOrderContent & { id: string; orderNumber: string },
    deposit: SaleTransaction,
    together: Together,
  ): Promise<void> {
    await verticalPosService.createOrder({ ...content, kind: 'advance' }, together);
    const ref = { businessId: content.businessId, branchId: content.branchId, orderId: content.id };
    await verticalPosService.settleOrder({ ...ref, transaction: deposit }, together);
  },

  /**
   * Changes an order. What was paid stays paid. What the kitchen has of a changed line is called off; the new
   * one has yet to be sent.
   */
  revise: (orderId: string, content: Branch & OrderCart, reason = ''): Promise<AdvanceOrder> =>
    within(undefined, async (all) => {
      const ref = { businessId: content.businessId, branchId: content.branchId, orderId };
      requireChangeable(await findOrder(ref, all));
      const why = reason.trim() || 'Customer-requested changes';
      await verticalPosService.syncOrderCart({ ...content, orderId, replacesSent: true, reason: why }, all);
      const order = await changeOrder(ref, () => ({ changes: [{ set: {}, reason: why }] }), all);
      const { total, paid } = readOrder(order);
      requireCovered(total, paid);
      return advanceOrderOf(order);
    }),

  /** Cancels an order. What was paid for it has to be given back separately. */
  async cancel(branch: Branch, orderId: string, reason: string, by?: string): Promise<AdvanceOrder> {
    const order = await advanceOrderService.get(branch, orderId);
    if (!order) throw new UserActionError('This advance order is no longer available.');
    if (order.status === 'completed') {
      throw new UserActionError('This advance order was handed over. Void its sale instead.');
    }
    if (Object.values(order.released).some((quantity) => quantity > 0)) {
      throw new UserActionError('Released goods must use the returns workflow.');
    }
    await verticalPosService.cancelOrder({ ...branch, orderId, reason, by });
    return order;
  },

  /** Says that an order lies ready, or does not any more, where nobody cooks. */
  setStatus: async (ref: OrderRef, status: 'pending' | 'ready'): Promise<AdvanceOrder> =>
    advanceOrderOf(
      await changeOrder(ref, (order) => ({
        changes: changesOf(detailsToChange(order, { stage: status })),
      })),
    ),
};

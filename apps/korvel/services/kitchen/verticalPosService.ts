import {
  linesStillOwed,
  type OperationalOrder,
  type OperationalOrderLine,
  operationalOrders,
  type PreparationTicket,
  preparationTickets,
} from '@/apps/korvel/offline/kitchen/kitchenRecords';
import type { CartLine } from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { type Together, within, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { returnVoidedStock, takeSaleFromStock } from '@/apps/korvel/services/inventory/saleStock';
import { posCartLineKey } from '@/apps/korvel/services/pos/cart/linePricing';
import { reserveFoodOrderNumber } from '@/apps/korvel/services/pos/posOrderNumbers';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { roundMoney } from '@/platform/values/money';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { menuOfCart } from './menuService';
import {
  activeLines,
  billTotalOf,
  groupPreparationLineIds,
  isOpen,
  orderLineOf,
  soldItemOf,
  sumOfLines,
} from './orderRules';

interface Branch {
  businessId: string;
  branchId: string;
}
interface OrderRef extends Branch {
  orderId: string;
  createdBy?: string;
}

/** What the till says of a bill beside its lines. */
export type OrderDetails = Pick<
  OperationalOrder,
  | 'additionalCharges'
  | 'deliveryAddress'
  | 'deliveryContact'
  | 'deliveryTime'
  | 'tableLabel'
  | 'guestCount'
  | 'orderType'
  | 'paymentFlow'
  | 'note'
  | 'customerId'
  | 'customerName'
  | 'customerPriceTier'
  | 'discount'
  | 'discountTotal'
  | 'total'
  | 'cashierName'
  | 'sourceDeviceLabel'
>;

export interface NewOrder extends Branch, OrderDetails {
  /** Given where the sale that pays it has to name it first. */
  id?: string;
  orderNumber?: string;
  vertical: OperationalOrder['vertical'];
  cart: readonly CartLine[];
  settlementIdempotencyKey?: string;
  sourceAdvanceOrderId?: string;
  createdBy?: string;
}

async function orderOf({ branchId, orderId, ...business }: OrderRef, together?: Together) {
  const order = await operationalOrders.get(business, orderId, together);
  if (order?.branchId !== branchId) throw new UserActionError('Open order was not found.');
  return order;
}

async function save(order: OperationalOrder, together: Together): Promise<OperationalOrder> {
  const total = billTotalOf(order);
  const subtotal = sumOfLines(activeLines(order));
  const [saved = order] = await operationalOrders.save(
    [
      {
        ...order,
        total,
        subtotal,
        balanceDue: roundMoney(Math.max(0, total - (order.amountPaid ?? 0))),
        revision: (order.revision ?? 0) + 1,
      },
    ],
    together,
  );
  return saved;
}

const OWING = { where: "status = 'owing'" };

/**
 * Two tills that are apart serve one table: one takes the money, the other brings more. That stays on a bill of its own,
 * which every till that notices it makes the same.
 */
async function billRests(branch: Branch): Promise<void> {
  if ((await operationalOrders.count(branch, OWING)) === 0) return;
  await writeTogether(async (all) => {
    for (const order of await operationalOrders.find(branch, OWING, all)) {
      const owed = linesStillOwed(order);
      const id = namedUuid('rest of bill', order.id);
      const { businessId, branchId, orderNumber, vertical, paymentFlow, orderType, createdAt } = order;
      const { tableLabel, guestCount, customerId, customerName, customerPriceTier, cashierName } = order;
      const rest: OperationalOrder = (await operationalOrders.get(order, id, all)) ?? {
        ...{ id, businessId, branchId, orderNumber, vertical, paymentFlow, orderType, createdAt },
        ...{ tableLabel, guestCount, customerId, customerName, customerPriceTier, cashierName },
        restOf: order.id,
        status: 'sent',
        paymentStatus: 'unpaid',
        servingStatus: order.servingStatus,
        subtotal: 0,
        total: 0,
        amountPaid: 0,
        updatedAt: '',
      };
      await save({ ...rest, lines: [...(rest.lines ?? []), ...owed] }, all);
      const lines = order.lines?.map((line) =>
        owed.includes(line) ? { ...line, status: 'cancelled' as const } : line,
      );
      const subtotal = sumOfLines(activeLines({ lines }));
      await save({ ...order, lines, subtotal, total: order.amountPaid }, all);
    }
  });
}

/** Lines as the stock ledger counts a sale's: each is a cause of its own, whoever tells the stock of it. */
const goodsOf = (
  { id, businessId, branchId, orderNumber = '' }: OperationalOrder,
  lines: readonly OperationalOrderLine[],
  userId: string | undefined,
) =>
  ({
    id,
    businessId,
    branchId,
    operationalOrderId: id,
    transactionNumber: orderNumber,
    status: 'completed',
    userId,
    voidedBy: userId,
    items: lines.map(soldItemOf),
  }) as SaleTransaction;

const linesOf = async (branch: Branch, cart: readonly CartLine[], together: Together) => {
  const menu = await menuOfCart(branch, cart, together);
  return cart.map((line) => orderLineOf(line, menu.get(line.productId)));
};

/**
 * The orders of cafés and restaurants. An open bill is one of these records: every till of the branch sees it, and each
 * can go on with it. Whatever belongs together is stored together, so that no dish is sent without leaving the stock.
 */
export const verticalPosService = {
  /** Those that still have to be paid, newest first. */
  async listOpenOrders(branch: Branch): Promise<OperationalOrder[]> {
    await billRests(branch);
    return operationalOrders.find(branch, {
      where: "status IN ('draft', 'sent', 'preparing', 'ready', 'served', 'billed')",
      order: 'created_at DESC',
      limit: 200,
    });
  },

  /** Whatever became of them. */
  listLatestOrders: (branch: Branch): Promise<OperationalOrder[]> =>
    operationalOrders.find(branch, { order: 'created_at DESC', limit: 50 }),

  getOrder: ({ businessId, orderId }: OrderRef, together?: Together): Promise<OperationalOrder | undefined> =>
    operationalOrders.get({ businessId }, orderId, together),

  createOrder: ({ cart, ...input }: NewOrder, together?: Together): Promise<OperationalOrder> =>
    within(together, async (all) => {
      if (cart.length === 0) throw new UserActionError('Add at least one item before creating an order.');
      const lines = await linesOf(input, cart, all);
      const subtotal = sumOfLines(lines);
      const order: OperationalOrder = {
        ...input,
        id: input.id ?? newUuid(),
        orderNumber: input.orderNumber ?? (await reserveFoodOrderNumber()),
        status: 'draft',
        paymentStatus: 'unpaid',
        servingStatus: 'not_sent',
        subtotal,
        total: input.total ?? subtotal,
        amountPaid: 0,
        lines,
        createdAt: new Date().toISOString(),
        updatedAt: '',
      };
      return save(order, all);
    }),

  /**
   * The bill as the cart has it: its details, what was added since, and what things cost by now. A dish that the kitchen
   * has is taken off by `cancelOrderLine` alone.
   */
  syncOrderCart: (
    ref: OrderRef & { cart: readonly CartLine[]; details: OrderDetails },
    together?: Together,
  ): Promise<OperationalOrder> =>
    within(together, async (all) => {
      const order = await orderOf(ref, all);
      if (order.status === 'cancelled') throw new UserActionError('Cancelled orders cannot be edited.');
      const inCart = await linesOf(ref, ref.cart, all);
      const given = new Map(inCart.map((line) => [line.id, line]));
      const known = (order.lines ?? []).flatMap((line): OperationalOrderLine[] => {
        const next = given.get(line.id);
        given.delete(line.id);
        if (!next) return line.status === 'draft' ? [] : [line];
        if (line.status === 'draft') return [next];
        // So many were cooked, whatever the cart says.
        const { unitPrice, note } = next;
        return [{ ...line, unitPrice, note, lineTotal: roundMoney(unitPrice * line.quantity) }];
      });
      // The till's total is that of its cart: what another one has added meanwhile comes on top.
      const lines = [...known, ...given.values()];
      return save({ ...order, ...ref.details, lines, subtotal: sumOfLines(inCart) }, all);
    }),

  /** Hands what is new to its stations. Their goods leave the stock now, and not when the guests pay. */
  // Stand-in: what recipes use up leaves the stock once menus and their recipes can be set up.
  sendToPreparation: (
    ref: OrderRef,
    together?: Together,
  ): Promise<{ order: OperationalOrder; tickets: PreparationTicket[] }> =>
    within(together, async (all) => {
      const order = await orderOf(ref, all);
      if (order.status === 'cancelled') throw new UserActionError('Order is already cancelled.');
      const fresh = activeLines(order).filter(({ status }) => status === 'draft');
      if (fresh.length === 0) return { order, tickets: [] };
      await takeSaleFromStock(goodsOf(order, fresh, ref.createdBy), all);
      const revision = (order.revision ?? 0) + 1;
      const hadTickets =
        (await preparationTickets.count(order, { where: 'order_id = ?', params: [order.id] }, all)) > 0;
      const createdAt = new Date().toISOString();
      const { businessId, branchId, orderNumber, orderType, tableLabel, guestCount, customerName } = order;
      const tickets = await preparationTickets.save(
        [...groupPreparationLineIds(fresh)].map(([station, lineIds]) => ({
          // Two tills that send the same at the same moment make one ticket.
          id: namedUuid('ticket', order.id, station, ...lineIds),
          businessId,
          branchId,
          orderId: order.id,
          orderNumber,
          station,
          status: 'queued',
          revision,
          lineIds: [...lineIds],
          orderType,
          tableLabel,
          guestCount,
          customerName,
          orderNote: order.note,
          cashierName: order.cashierName,
          sourceDeviceLabel: order.sourceDeviceLabel,
          updateKind: hadTickets ? 'updated' : undefined,
          createdAt,
          updatedAt: '',
        })),
        all,
      );
      const sent = await save(
        {
          ...order,
          status: order.status === 'paid' ? 'paid' : 'sent',
          servingStatus: 'queued',
          lines: order.lines?.map((line) =>
            fresh.includes(line)
              ? { ...line, status: 'sent', sentRevision: revision, updatedAt: createdAt }
              : line,
          ),
        },
        all,
      );
      return { order: sent, tickets };
    }),

  /** A bill is paid once: the same sale again changes nothing, and another one is refused. */
  settleOrder: (
    ref: OrderRef & { transaction: SaleTransaction; idempotencyKey?: string },
    together?: Together,
  ): Promise<OperationalOrder> =>
    within(together, async (all) => {
      const { transaction, idempotencyKey } = ref;
      const order = await orderOf(ref, all);
      if (order.transactionId === transaction.id) return order;
      if (order.status === 'cancelled') throw new UserActionError('This order was cancelled on another POS.');
      if (!isOpen(order)) throw new UserActionError('This order was already paid on another POS.');
      const { id: transactionId, transactionNumber, total } = transaction;
      const paid: OperationalOrder = {
        ...order,
        transactionId,
        transactionNumber,
        settlementIdempotencyKey: idempotencyKey ?? order.settlementIdempotencyKey,
        status: 'paid',
        paymentStatus: 'paid',
        // What the guests paid is what it came to.
        total,
        subtotal: sumOfLines(activeLines(order)),
        amountPaid: total,
        lines: order.lines?.map((line) =>
          line.status === 'cancelled' ? line : { ...line, paidBy: transactionId },
        ),
      };
      return save(paid, all);
    }),

  /** What is not made yet goes back into the stock. What is ready has been cooked, whoever eats it. */
  async cancelOrderLine(ref: OrderRef & { lineId: string; reason: string }): Promise<OperationalOrder> {
    await requireRight('pos.use');
    return writeTogether(async (all) => {
      const order = await orderOf(ref, all);
      const line = order.lines?.find(({ id }) => id === ref.lineId);
      if (!line) throw new UserActionError('Order line was not found.');
      return cancelLines(order, [line], ref, all);
    });
  },

  async cancelOrder(
    ref: OrderRef & { reason: string; isVoidedSale?: boolean },
    together?: Together,
  ): Promise<OperationalOrder> {
    // Whoever voids a sale was asked already.
    if (!together) await requireRight('pos.use');
    return within(together, async (all) => {
      const order = await orderOf(ref, all);
      if (order.status === 'paid' && !ref.isVoidedSale) {
        throw new UserActionError(
          'Paid orders must be voided from Transactions so the payment is reversed safely.',
        );
      }
      return cancelLines(order, activeLines(order), ref, all);
    });
  },
};

async function cancelLines(
  order: OperationalOrder,
  lines: readonly OperationalOrderLine[],
  { reason, createdBy }: { reason: string; createdBy?: string },
  together: Together,
): Promise<OperationalOrder> {
  const cancelReason = reason.trim();
  if (!cancelReason) throw new UserActionError('Enter a cancellation reason.');
  const inKitchen = lines.filter(({ status }) => status === 'sent' || status === 'preparing');
  if (inKitchen.length > 0) await returnVoidedStock(goodsOf(order, inKitchen, createdBy), together);
  const updatedAt = new Date().toISOString();
  const left = (order.lines ?? []).map(
    (line): OperationalOrderLine =>
      lines.includes(line) ? { ...line, status: 'cancelled', updatedAt } : line,
  );
  const active = new Set(activeLines({ lines: left }).map(({ id }) => id));
  const tickets = await preparationTickets.find(
    order,
    { where: 'order_id = ?', params: [order.id] },
    together,
  );
  const isIdle = ({ lineIds = [], status }: PreparationTicket) =>
    status !== 'completed' && status !== 'cancelled' && lineIds.every((id) => !active.has(id));
  await preparationTickets.save(
    tickets.filter(isIdle).map((ticket) => ({
      ...ticket,
      status: 'cancelled' as const,
      revision: (ticket.revision ?? 0) + 1,
    })),
    together,
  );
  const isGone = active.size === 0;
  return save(
    {
      ...order,
      lines: left,
      cancelReason,
      ...(isGone && { status: 'cancelled', servingStatus: 'cancelled' }),
    },
    together,
  );
}

/** What another till has added to a bill since it was taken up here: nobody may be let off without it. */
export const linesMissingIn = (
  order: OperationalOrder,
  cart: readonly CartLine[],
): OperationalOrderLine[] => {
  const keys = new Set(cart.map(posCartLineKey));
  return activeLines(order).filter(({ id }) => !keys.has(id));
};

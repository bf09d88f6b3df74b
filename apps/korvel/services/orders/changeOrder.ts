import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { type Additions, addItems } from '@/apps/korvel/offline/orders/addItems';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { besideCharged } from '@/apps/korvel/offline/orders/orderState';
import { withDueTurns } from '@/apps/korvel/offline/orders/stockTurns';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import { epochsOf } from '@/apps/korvel/offline/sync/branchEpochs';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';

export interface Branch {
  businessId: string;
  branchId: string;
}

export interface OrderRef extends Branch {
  orderId: string;
  createdBy?: string;
}

/** The order that a sale has paid, wholly or in part. */
export const orderRefOf = ({
  businessId,
  branchId,
  operationalOrderId,
  advanceOrderId,
  cateringBookingId,
  userId,
}: SaleTransaction): OrderRef => ({
  businessId,
  branchId,
  // Older sales name two ids, as the kitchen's order was one of its own: that of the customer counts.
  orderId: advanceOrderId ?? cateringBookingId ?? operationalOrderId ?? '',
  createdBy: userId,
});

/**
 * Whether a sale took money for an order, so that what goes back of it is owed again. This also holds where
 * it paid the rest, and so says what was sold.
 */
export const isMoneyAhead = (sale: SaleTransaction): boolean =>
  sale.advanceOrderPaymentKind === 'deposit' ||
  (sale.items.length > 0 && sale.items.every(({ productId }) => productId === orderRefOf(sale).orderId));

export type NewOrder = Branch &
  Pick<Order, 'kind' | 'vertical' | 'number'> &
  Partial<Pick<Order, 'id' | 'createdBy'>>;

const tellOthers = () => requestOperationalSync('sale');

async function store(before: Order, additions: Additions, userId: string | undefined, together: Together) {
  const deviceId = await getOrCreateDeviceId();
  const changed = addItems(before, additions, deviceId);
  // Nothing was new: a second press, or another device that was faster.
  if (changed === before && before.updatedAt) return before;
  const order = await withDueTurns(changed, { deviceId, userId }, together);
  const [saved = order] = await orders.save([order], together);
  together.afterwards.add(tellOthers);
  return saved;
}

/** An order without anything on it yet. */
export async function emptyOrder({ id = newUuid(), ...head }: NewOrder): Promise<Order> {
  const { businessId, branchId } = head;
  return {
    ...head,
    id,
    resetEpoch: (await epochsOf(businessId, [branchId]))[branchId] ?? 0,
    createdAt: new Date().toISOString(),
    updatedAt: '',
    deviceId: await getOrCreateDeviceId(),
    lines: [],
    sends: [],
    payments: [],
    releases: [],
    turns: [],
    changes: [],
    receipts: [],
  };
}

/** An order with its first lines. Their goods move as in any change. */
export const openOrder = (
  head: NewOrder,
  plan: (order: Order, together: Together) => Additions | Promise<Additions>,
  together?: Together,
): Promise<Order> =>
  within(together, async (all) => {
    const order = await emptyOrder(head);
    return store(order, await plan(order, all), head.createdBy, all);
  });

export const findOrder = async (
  { businessId, branchId, orderId }: OrderRef,
  together?: Together,
): Promise<Order | undefined> => {
  const order = await orders.get({ businessId }, orderId, together);
  return order?.branchId === branchId ? order : undefined;
};

/**
 * The one way to change an order: what the plan adds to it, the stock that follows, and whatever the plan stores beside it, all
 * of it or nothing. The plan refuses by failing, with the sentence that people read.
 */
export const changeOrder = (
  ref: OrderRef,
  plan: (order: Order, together: Together) => Additions | Promise<Additions>,
  together?: Together,
): Promise<Order> =>
  within(together, async (all) => {
    const known = await findOrder(ref, all);
    if (!known) throw new UserActionError('Open order was not found.');
    const order = addItems(known, { changes: besideCharged(known) }, await getOrCreateDeviceId());
    return store(order, await plan(order, all), ref.createdBy, all);
  });

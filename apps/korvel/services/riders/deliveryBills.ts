import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { CheckoutCharge } from '@/apps/korvel/offline/pos/types';
import { ACTIVE, deliveries, type RiderAssignment } from '@/apps/korvel/offline/riders/riderRecords';
import { isChargedAgain } from '@/apps/korvel/offline/sales/chargedAgain';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isKnownAsBrought, leaveKitchen } from '@/apps/korvel/services/orders/preparationTickets';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { CENTAVO_TOLERANCE } from '@/platform/values/money';

const DAY_MS = 24 * 60 * 60 * 1000;

/** The lists of an order only grow: the longer copy knows more of what was paid. */
const knownOf = ({ lines, payments, changes }: Order) => lines.length + payments.length + changes.length;

/** Whether the money for all goods went back. What was paid for bringing them may stay so. */
export function isPaidBack(
  total: number,
  givenBack: number,
  charges: readonly CheckoutCharge[] = [],
): boolean {
  const fees = charges.reduce((sum, { amount }) => sum + Math.max(0, amount), 0);
  return givenBack > 0 && givenBack >= total - fees - CENTAVO_TOLERANCE;
}

/** Whether its customer waits for it. */
export function isWaitedFor(order: Order): boolean {
  const { isCancelled, givenBack, total, charges } = readOrder(order);
  return !isCancelled && !isPaidBack(total, givenBack, charges);
}

/** What was paid at the counter has no order. Where its payment alone was wrong, it is still wanted. */
function withSale(delivery: RiderAssignment, sale: SaleTransaction): RiderAssignment {
  const { status, voidReason, total, refundedTotal = 0, additionalCharges } = sale;
  const isVoid = status === 'voided' && !isChargedAgain(sale, voidReason);
  const isBack = ACTIVE.has(delivery.status) && isPaidBack(total, refundedTotal, additionalCharges);
  return isVoid || isBack ? { ...delivery, isCalledOff: true, billKnown: 1 } : delivery;
}

const isOwed = ({ status }: RiderAssignment) => ACTIVE.has(status) || status === 'delivered';

/**
 * Deliveries with what is owed by now: the bill may have been paid, changed or called off since a rider got it, and nobody collects
 * it twice. A rider's phone has no orders. There the delivery says what the shop has told it.
 */
export async function withBills(
  { businessId }: BranchScope,
  found: readonly RiderAssignment[],
  together?: Together,
): Promise<RiderAssignment[]> {
  const ids = found.filter(isOwed).map(({ orderId }) => orderId);
  const bills = new Map((await orders.getMany({ businessId }, ids, together)).map((bill) => [bill.id, bill]));
  const atCounter = ids.filter((id) => !bills.has(id));
  const sales = new Map(
    (await salesLedger.getMany({ businessId }, atCounter, together)).map((sale) => [sale.id, sale]),
  );
  return found.map((delivery) => {
    // Whoever takes the order next collects for it.
    if (!isOwed(delivery)) return { ...delivery, toCollect: 0 };
    const bill = bills.get(delivery.orderId);
    const sale = sales.get(delivery.orderId);
    if (!bill) return sale ? withSale(delivery, sale) : delivery;
    const { balance, isCancelled } = readOrder(bill);
    // What was bad is paid back after it was brought.
    const isCalledOff = ACTIVE.has(delivery.status) ? !isWaitedFor(bill) : isCancelled;
    return {
      ...delivery,
      toCollect: Math.max(0, balance),
      isCalledOff: isCalledOff || undefined,
      billKnown: knownOf(bill),
    };
  });
}

/** Two tills that were apart may have given an order to two riders: the later word holds, for both of them. */
export function withOneRider(assignments: readonly RiderAssignment[]): RiderAssignment[] {
  const last = new Map<string, RiderAssignment>();
  for (const delivery of assignments.filter(({ status }) => ACTIVE.has(status))) {
    const known = last.get(delivery.orderId);
    const isLater = !known || `${delivery.assignedAt} ${delivery.id}` > `${known.assignedAt} ${known.id}`;
    if (isLater) last.set(delivery.orderId, delivery);
  }
  return assignments.map((delivery) =>
    ACTIVE.has(delivery.status) && last.get(delivery.orderId) !== delivery
      ? { ...delivery, status: 'reassigned' }
      : delivery,
  );
}

const isNews = (now: RiderAssignment, told: RiderAssignment | undefined) =>
  // Written down while both are on the way: once one has brought it, the other would carry it again.
  now.status !== told?.status ||
  ((now.billKnown ?? 0) > (told.billKnown ?? 0) &&
    (now.toCollect !== told.toCollect || now.isCalledOff !== told.isCalledOff));

/** The deliveries of which a rider, or the kitchen, has yet to hear something. */
async function findNews(scope: BranchScope, together?: Together) {
  const active = await deliveries.find(scope, { where: 'is_active = 1' }, together);
  const now = await withBills(scope, withOneRider(active), together);
  const since = new Date(Date.now() - DAY_MS).toISOString();
  const ended = { where: 'assigned_at >= ? AND is_active = 0', params: [since] };
  const brought = (await deliveries.find(scope, ended, together)).filter(
    ({ status }) => status === 'delivered',
  );
  const ids = brought.map(({ orderId }) => orderId);
  const made = new Map((await orders.getMany(scope, ids, together)).map((order) => [order.id, order]));
  return {
    forRiders: now.filter((delivery, index) => isNews(delivery, active[index])),
    forKitchen: brought.filter((delivery) => {
      const order = made.get(delivery.orderId);
      return order && !isKnownAsBrought(order, delivery);
    }),
  };
}

/**
 * Does for the phones of riders what only a device with the orders can: tells them what became of a bill on its way, and the kitchen
 * that something was brought. Every till looks, and what one of them has done the others leave.
 */
export async function followDeliveries({ businessId, branchId }: BranchScope): Promise<void> {
  if (!(await whoMay('pos.use'))) return;
  const scope = { businessId, branchId };
  const { forRiders, forKitchen } = await findNews(scope);
  if (forRiders.length + forKitchen.length === 0) return;
  await writeTogether(async (together) => {
    // The rider may have gone on since.
    const news = await findNews(scope, together);
    await deliveries.save(news.forRiders, together);
    for (const delivery of news.forKitchen) await leaveKitchen(delivery, together);
  });
}

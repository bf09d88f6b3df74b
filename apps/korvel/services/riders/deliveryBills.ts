import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { ACTIVE, deliveries, type RiderAssignment } from '@/apps/korvel/offline/riders/riderRecords';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { leaveKitchen } from '@/apps/korvel/services/orders/preparationTickets';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';

const DAY_MS = 24 * 60 * 60 * 1000;

/** The lists of an order only grow: the longer copy knows more of what was paid. */
const knownOf = ({ lines, payments, changes }: Order) => lines.length + payments.length + changes.length;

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
  return found.map((delivery) => {
    const bill = isOwed(delivery) ? bills.get(delivery.orderId) : undefined;
    if (!bill) return delivery;
    const { balance, isCancelled } = readOrder(bill);
    return {
      ...delivery,
      toCollect: Math.max(0, balance),
      isCalledOff: isCancelled || undefined,
      billKnown: knownOf(bill),
    };
  });
}

const isNews = (now: RiderAssignment, told: RiderAssignment) =>
  (now.billKnown ?? 0) > (told.billKnown ?? 0) &&
  (now.toCollect !== told.toCollect || now.isCalledOff !== told.isCalledOff);

/**
 * Does for the phones of riders what only a device with the orders can: tells them what became of a bill on its way, and the kitchen
 * that something was brought. Every till looks, and what one of them has done the others leave.
 */
export async function followDeliveries({ businessId, branchId }: BranchScope): Promise<void> {
  if (!(await whoMay('pos.use'))) return;
  const scope = { businessId, branchId };
  const since = new Date(Date.now() - DAY_MS).toISOString();
  await writeTogether(async (together) => {
    const active = await deliveries.find(scope, { where: 'is_active = 1' }, together);
    const now = await withBills(scope, active, together);
    await deliveries.save(
      now.filter((delivery, index) => active[index] && isNews(delivery, active[index])),
      together,
    );
    const recent = { where: 'assigned_at >= ? AND is_active = 0', params: [since] };
    for (const delivery of await deliveries.find(scope, recent, together)) {
      if (delivery.status === 'delivered') await leaveKitchen(delivery, together);
    }
  });
}

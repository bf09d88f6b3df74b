import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { lastWaiting, waitingIds } from '@/apps/korvel/offline/store/waitingRows';
import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import { pageActivities } from '@/apps/korvel/services/activity/activityFeed';
import { rowOfOrder, WALK_IN } from '@/apps/korvel/services/orders/rows/orderRow';
import { joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { goneWithResets } from './syncStores';

export interface ResetElsewhere extends BranchScope {
  epoch: number;
}

const AT_ONCE = 500;

/** They outlive a reset. */
const SETTINGS_AND_STAFF = /^(settings|security|role|employee|invitation|capability|login)/;

/** An entry of the timeline names its record, behind the kind. */
const isOf = (records: ReadonlySet<string>, { id }: ActivityEvent) =>
  records.has(id) || records.has(id.slice(id.indexOf('_') + 1));

/** Says whose utang a receipt is. The customer may be deleted here by now, and with them the name beside the utang. */
async function withCustomers(branch: BranchScope, events: readonly ActivityEvent[]) {
  const ids = events.flatMap(({ type, sourceId }) => (type === 'sale' && sourceId) || []);
  const sales = new Map((await salesLedger.getMany(branch, ids)).map((sale) => [sale.id, sale]));
  const receipts = new Set([...sales.values()].map(({ receiptNumber }) => receiptNumber));
  return events.flatMap((event): ActivityEvent[] => {
    const { sourceId = '', description } = event;
    if (event.type === 'utang.charge' && receipts.has(sourceId)) return [];
    const { customerName } = sales.get(sourceId) ?? {};
    if (event.type !== 'sale' || !customerName) return [event];
    return [{ ...event, description: joined(description, customerName), typed: [customerName] }];
  });
}

async function toldOf(branch: BranchScope, waiting: ReadonlySet<string>): Promise<ActivityEvent[]> {
  const found: ActivityEvent[] = [];
  let after: string | null = null;
  do {
    // Whoever works here reads it.
    const page = await pageActivities(branch, { after, limit: AT_ONCE, isPassedOn: true });
    found.push(...page.events.filter((event) => isOf(waiting, event)));
    after = page.next;
  } while (after);
  return found;
}

/** The timeline tells of an order once it is paid. */
async function openOrders(branch: BranchScope, waiting: ReadonlySet<string>): Promise<ActivityEvent[]> {
  const open = await orders.find(branch, { where: 'is_open = 1', params: [] });
  const unsent = open.filter(({ id }) => waiting.has(id));
  return unsent.map((order) => {
    const { id, number, tableLabel, customer, amount } = rowOfOrder(order);
    return {
      id,
      type: 'order',
      category: 'sales',
      title: 'Open order',
      description: joined(formatPeso(amount), number, customer !== WALK_IN && customer, tableLabel),
      typed: [tableLabel ?? '', customer],
      color: activityColors.orange,
      createdAt: order.createdAt,
    };
  });
}

async function keepList({ businessId, branchId, epoch }: ResetElsewhere): Promise<void> {
  const branch = { businessId, branchId };
  const waiting = await waitingIds(branch);
  if (waiting.size === 0) return;
  const told = [...(await openOrders(branch, waiting)), ...(await toldOf(branch, waiting))];
  const events = await withCustomers(
    branch,
    told.filter(({ type }) => !SETTINGS_AND_STAFF.test(type)),
  );
  if (events.length === 0) return;
  await goneWithResets.update((lists) => {
    const isSame = (list: (typeof lists)[number]) => list.branchId === branchId && list.epoch === epoch;
    // People went on while the first list was made, or the device was switched off while it was emptied.
    const before = lists.find(isSame)?.events ?? [];
    const known = new Set(events.map(({ id }) => id));
    const all = [...events, ...before.filter(({ id }) => !known.has(id))];
    all.sort((a, b) => b.createdAt.localeCompare(a.createdAt));
    return [...lists.filter((list) => !isSame(list)), { ...branch, epoch, events: all }];
  });
}

/**
 * Keeps a list of what never got to the cloud, before this device is emptied: people have to know what to enter again. What was sold before the
 * reset is in it, too: the clock may have been wrong, and whoever reads the list knows. Answers how to tell whether the list is still complete.
 */
export async function keepWhatGoes(reset: ResetElsewhere): Promise<(together: Together) => Promise<boolean>> {
  const last = await lastWaiting(reset);
  await keepList(reset);
  return async (together) => (await lastWaiting(reset, together)) <= last;
}

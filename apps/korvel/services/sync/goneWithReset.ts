import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { isClockDoubtful, NOTICED_MS } from '@/apps/korvel/offline/store/believedClock';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { waitingIds } from '@/apps/korvel/offline/store/waitingRows';
import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import { pageActivities } from '@/apps/korvel/services/activity/activityFeed';
import { rowOfOrder, WALK_IN } from '@/apps/korvel/services/orders/rows/orderRow';
import { joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { goneWithResets } from './syncStores';

export interface ResetElsewhere extends BranchScope {
  epoch: number;
  /** When it was, by the clock of this device. Absent: only that there was one is known. */
  at?: number;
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

async function toldSince(branch: BranchScope, from: string): Promise<ActivityEvent[]> {
  const found: ActivityEvent[] = [];
  let after: string | null = null;
  do {
    // Whoever works here reads it.
    const page = await pageActivities(branch, { after, from, limit: AT_ONCE, isPassedOn: true });
    found.push(...page.events);
    after = page.next;
  } while (after);
  return found;
}

/** The timeline tells of an order once it is paid. */
async function openOrders(branch: BranchScope, from: string): Promise<ActivityEvent[]> {
  const open = await orders.find(branch, { where: 'is_open = 1', params: [] });
  const changed = open.filter(({ updatedAt }) => updatedAt >= from);
  return changed.map((order) => {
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

/**
 * Keeps a list of what was entered here after a reset and never got to the cloud, before this device is emptied: people have to know what
 * to enter again. Where nobody can say what was entered after it, the list has all that has yet to go up.
 */
export async function keepWhatGoes({ businessId, branchId, epoch, at }: ResetElsewhere): Promise<void> {
  const branch = { businessId, branchId };
  const waiting = await waitingIds(branch);
  if (waiting.size === 0) return;
  const isDated = at !== undefined && !(await isClockDoubtful());
  const from = isDated ? new Date(at - NOTICED_MS).toISOString() : '';
  const told = [...(await openOrders(branch, from)), ...(await toldSince(branch, from))];
  const own = told.filter((event) => isOf(waiting, event) && !SETTINGS_AND_STAFF.test(event.type));
  const events = await withCustomers(branch, own);
  if (events.length === 0) return;
  await goneWithResets.update((lists) => {
    const isSame = (list: (typeof lists)[number]) => list.branchId === branchId && list.epoch === epoch;
    // The device may have been switched off while it was emptied.
    const before = lists.find(isSame)?.events ?? [];
    const known = new Set(before.map(({ id }) => id));
    const all = [...before, ...events.filter(({ id }) => !known.has(id))];
    all.sort((a, b) => b.createdAt.localeCompare(a.createdAt));
    return [...lists.filter((list) => !isSame(list)), { ...branch, epoch, events: all }];
  });
}

// One change among the 5,000 records of a business, against comparing them all as JSON.
import { listsText } from '@/apps/korvel/offline/sync/recordText';
import {
  emptyVerticalPosCache,
  normalizeVerticalPosCache,
} from '@/apps/korvel/offline/sync/verticalDefaults';
import { queueChanges } from '@/apps/korvel/offline/sync/verticalQueue';
import type { VerticalPosCache, VerticalRecord } from '@/apps/korvel/offline/sync/verticalRecords';
import { type Comparison, compare } from './compare';

const RECORDS = 5000;

const order = (index: number): VerticalRecord => ({
  id: `order-${index}`,
  branchId: 'main',
  orderNumber: index,
  status: 'sent',
  paymentStatus: 'unpaid',
  servingStatus: 'queued',
  lines: Array.from({ length: 5 }, (_, line) => ({
    id: `line-${index}-${line}`,
    name: 'Wash, dry and fold',
    quantity: 2,
    unitPrice: 120.5,
    status: 'sent',
    modifiers: [{ id: 'sugar', name: 'Less sugar' }],
  })),
});

let current: VerticalPosCache = {
  ...emptyVerticalPosCache(),
  laundryOrders: Array.from({ length: RECORDS }, (_, index) => order(index)),
};
/**
 * New outer objects around the same lines, in the same order as the list. The plain side compares
 * by index, so that order has to hold.
 */
const copies = current.laundryOrders.map((record) => ({ ...record }));
listsText(current);

/** As a screen changes an order: a new object in a new list. */
function changeOne(): VerticalPosCache {
  // From 0 to 4999: a random 0.5 gives 2500.
  const changed = Math.floor(Math.random() * RECORDS);
  // Only the chosen record becomes a new object; the others stay the very same ones. The random
  // note makes it differ even when the same record was chosen before.
  return {
    ...current,
    laundryOrders: current.laundryOrders.map((record, index) =>
      index === changed ? { ...record, note: Math.random() } : record,
    ),
  };
}

function queueOne() {
  const next = normalizeVerticalPosCache(changeOne());
  const queued = queueChanges('shop', current, next, new Date().toISOString());
  // Guards the measurement: a round that queued nothing, or the whole list, would time other work
  // than one change.
  if (queued.length !== 1) throw new Error(`${queued.length} changes were queued instead of one.`);
  // The next round starts from this state, so changes gather in current while copies stays as it
  // was at the start.
  current = next;
}
export async function verticalComparison(): Promise<Comparison> {
  return compare(`One change in a business of ${RECORDS} records`, {
    limit: 0.1,
    rounds: 25,
    async plain() {
      // Writes both sides of all 5,000 pairs as JSON, 10,000 texts a round, however few records
      // differ.
      const differing = current.laundryOrders.filter(
        (record, index) => JSON.stringify(record) !== JSON.stringify(copies[index]),
      );
      // A filter gives back no more than it was given, so this only makes use of the result.
      if (differing.length > RECORDS) throw new Error('unreachable');
    },
    async ours() {
      queueOne();
    },
  });
}

// One change among the 5,000 records of a business, against comparing them all as JSON.
import { listsText } from '@/apps/korvel/offline/sync/recordText';
import {
  emptyVerticalPosCache,
  normalizeVerticalPosCache,
} from '@/apps/korvel/offline/sync/verticalDefaults';
import { queueChanges } from '@/apps/korvel/offline/sync/verticalQueue';
import type { OperationalOrder, VerticalPosCache } from '@/apps/korvel/offline/sync/verticalRecords';

const RECORDS = 5000;
const LIMIT = 0.1;

const order = (index: number): OperationalOrder => ({
  id: `order-${index}`,
  branchId: 'main',
  orderNumber: index,
  status: 'sent',
  paymentStatus: 'unpaid',
  servingStatus: 'queued',
  lines: Array.from({ length: 5 }, (_, line) => ({
    id: `line-${index}-${line}`,
    name: 'Iced coffee with milk',
    quantity: 2,
    unitPrice: 120.5,
    status: 'sent',
    modifiers: [{ id: 'sugar', name: 'Less sugar' }],
  })),
});

function median(work: () => void): number {
  const times = Array.from({ length: 25 }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  return times.sort((a, b) => a - b)[12] ?? Number.NaN;
}

let current: VerticalPosCache = {
  ...emptyVerticalPosCache(),
  orders: Array.from({ length: RECORDS }, (_, index) => order(index)),
};
const copies = current.orders.map((record) => ({ ...record }));
listsText(current);

const compareAll = median(() => {
  const differing = current.orders.filter(
    (record, index) => JSON.stringify(record) !== JSON.stringify(copies[index]),
  );
  if (differing.length > RECORDS) throw new Error('unreachable');
});

/** As a screen changes an order: a new object in a new list. */
function changeOne(): VerticalPosCache {
  const changed = Math.floor(Math.random() * RECORDS);
  return {
    ...current,
    orders: current.orders.map((record, index) =>
      index === changed ? { ...record, note: Math.random() } : record,
    ),
  };
}

function queueOne() {
  const next = normalizeVerticalPosCache(changeOne());
  const queued = queueChanges('shop', current, next, new Date().toISOString());
  if (queued.length !== 1) throw new Error(`${queued.length} changes were queued instead of one.`);
  current = next;
}
const change = median(queueOne);
const withText = median(() => {
  queueOne();
  // Reading it as a number makes the engine put the whole text together, as storing it would.
  Number(listsText(current));
});

const ratio = (time: number) => time / compareAll;
console.log(`Comparing ${RECORDS} records as JSON: ${compareAll.toFixed(2)} ms`);
console.log(
  `One change, found and queued:      ${change.toFixed(2)} ms = ${ratio(change).toFixed(3)} (limit ${LIMIT})`,
);
console.log(`… with the text that is stored:    ${withText.toFixed(2)} ms = ${ratio(withText).toFixed(3)}`);
if (ratio(change) >= LIMIT) process.exitCode = 1;

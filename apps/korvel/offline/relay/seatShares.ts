import type { Order } from '@/apps/korvel/offline/orders/types';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { RelayShare } from '@/apps/korvel/offline/store/kindOptions';
import type { RelayedKind } from './openNews';

// Which records each seat reads from the other devices, and which it may tell them. The tablet of an order
// taker reads no sales, and the queue display for customers no names.

interface Shares {
  reads: readonly RelayShare[];
  tells: readonly RelayShare[];
}

const EVERYTHING: readonly RelayShare[] = [
  'orders',
  'inventoryMovements',
  'transactions',
  'catalog',
  'foodDefinitions',
];
const WITHOUT_SALES = EVERYTHING.filter((share) => share !== 'transactions');
const OF_ORDERS: readonly RelayShare[] = ['orders', 'inventoryMovements'];

const SHARES: Readonly<Record<string, Shares>> = {
  owner_pos: { reads: EVERYTHING, tells: EVERYTHING },
  cashier_pos: { reads: EVERYTHING, tells: EVERYTHING },
  // Sales as well: the cloud takes no paid order without its receipt, and a tablet that is lost must not be
  // the only one to have it.
  order_taker: { reads: WITHOUT_SALES, tells: [...OF_ORDERS, 'transactions'] },
  kitchen_display: { reads: WITHOUT_SALES, tells: OF_ORDERS },
  customer_queue_display: { reads: ['orders'], tells: [] },
};

const sharesOf = (seat: string): Shares => SHARES[seat] ?? { reads: [], tells: [] };

export const mayTell = (seat: string, { options }: RelayedKind): boolean =>
  sharesOf(seat).tells.includes(options.relayed);

/**
 * Whether a seat may change or remove records that are here already. An order taker adds its own sales, but voids none.
 */
export const mayChange = (seat: string, { options }: RelayedKind): boolean =>
  options.relayed !== 'transactions' || isCounter(seat);

interface Moved {
  orderId?: string;
  type?: string;
}

const SOLD_OR_BACK = /^(sale|ingredient_consumption|void_reversal|ingredient_reversal|customer_return)$/;

/** Whether goods were sold or came back: a receipt or an order tells of them. */
export const isSold = ({ type = '' }: Moved): boolean => SOLD_OR_BACK.test(type);

/**
 * Whether an order took these goods out of the stock, or gave them back. Any device may send such a movement
 * to the cloud.
 */
export const isMovedByOrder = (movement: Moved): boolean =>
  movement.orderId !== undefined && isSold(movement);

/**
 * Whether a record is stored that this seat tells. A kitchen or an order taker may count no stock and throw
 * none away: a counter would send that to the cloud with its own rights.
 */
export const isBelieved = (seat: string, { options }: RelayedKind, record: BusinessRecord & Moved): boolean =>
  options.relayed !== 'inventoryMovements' || isCounter(seat) || isSold(record);

export const isCounter = (seat: string): boolean => sharesOf(seat).reads.includes('transactions');

const SHOWN_DETAILS = new Set([
  ...['number', 'tableLabel', 'orderType', 'fulfillmentType', 'stage'],
  ...['readyAt', 'eventDate', 'kitchenPrepAt'],
  ...['cancelled', 'unused', 'kitchen', 'round', 'isDone', 'isVoidSeen'],
]);

/**
 * The part of an order that the queue display shows to all customers: its number, its table, how many dishes
 * there are and how far they are.
 */
function forGuests(order: Order): Order {
  const { id, businessId, branchId, kind, vertical, number, resetEpoch, createdAt, deviceId, updatedAt } =
    order;
  const bare = <I extends { id: string; seq: number; at: string; deviceId: string }>(item: I) => ({
    id: item.id,
    seq: item.seq,
    at: item.at,
    deviceId: item.deviceId,
  });
  return {
    id,
    businessId,
    branchId,
    kind,
    vertical,
    number,
    resetEpoch,
    createdAt,
    deviceId,
    updatedAt,
    lines: order.lines
      .filter(({ charge }) => !charge)
      .map((line) => ({
        ...bare(line),
        place: line.place,
        quantity: line.quantity,
        station: line.station,
        catalogItemId: '',
        productId: '',
        name: '',
        unitPrice: 0,
      })),
    sends: order.sends.map((send) => ({
      ...bare(send),
      kind: send.kind,
      lineIds: send.lineIds,
      startAt: send.startAt,
    })),
    changes: order.changes.flatMap((change) => {
      const set = Object.fromEntries(Object.entries(change.set).filter(([name]) => SHOWN_DETAILS.has(name)));
      return Object.keys(set).length > 0 ? [{ ...bare(change), of: change.of, set }] : [];
    }),
    payments: [],
    releases: [],
    turns: [],
    receipts: order.receipts.map(bare),
  };
}

/** The part of a record that a seat may read. Undefined: none of it. */
export function partFor(seat: string, kind: RelayedKind, record: BusinessRecord): BusinessRecord | undefined {
  const { relayed } = kind.options;
  if (!sharesOf(seat).reads.includes(relayed)) return undefined;
  if (relayed !== 'orders') return record;
  const order = record as Order;
  // The reason why somebody sees a doctor concerns nobody in a kitchen.
  if (order.kind === 'clinic' && !isCounter(seat)) return undefined;
  return seat === 'customer_queue_display' ? forGuests(order) : order;
}

import type { Item } from '@/apps/korvel/offline/store/businessRecord';
import { inOrder } from '@/apps/korvel/offline/sync/joinLists';
import { inProportion, type Standing, standingOf, sumOf, TOLERANCE } from './pieces';
import type {
  CustomerAllocation,
  PurchaseDetails,
  PurchaseLine,
  PurchaseOrder,
  PurchaseOrderItem,
  PurchaseOrderStatus,
  PurchaseStage,
  StoredPurchaseOrder,
} from './types';

// This file reads the lists of an order. None of what they say is stored, and every device that has the same
// items reads the same.

export const OPEN_STATUSES: readonly PurchaseOrderStatus[] = ['draft', 'sent', 'partially_received'];

export const remainingPurchaseQuantity = ({
  orderedQty,
  receivedQty = 0,
}: Pick<PurchaseOrderItem, 'orderedQty' | 'receivedQty'>): number =>
  Math.max(0, sumOf([orderedQty, -receivedQty]));

/** Undefined while nothing has arrived. */
export function nextPurchaseOrderStatus(
  items: readonly PurchaseOrderItem[],
): 'received' | 'partially_received' | undefined {
  if (items.every((item) => remainingPurchaseQuantity(item) <= TOLERANCE)) return 'received';
  return sumOf(items.map(({ receivedQty = 0 }) => receivedQty)) > TOLERANCE
    ? 'partially_received'
    : undefined;
}

export function allocationStatus({
  quantity,
  receivedQuantity,
  releasedQuantity = 0,
}: Pick<
  CustomerAllocation,
  'quantity' | 'receivedQuantity' | 'releasedQuantity'
>): CustomerAllocation['status'] {
  if (releasedQuantity >= quantity - TOLERANCE) return 'released';
  if (receivedQuantity >= quantity - TOLERANCE) return 'ready';
  return receivedQuantity > TOLERANCE ? 'partially_ready' : 'reserved';
}

interface Placed extends Item {
  place?: string;
}
export const placeOf = ({ id, place }: Placed): string => place ?? id;

/** The items that stand: the last one of each place, where the first one stood. */
function standingPlaces<I extends Placed>(items: readonly I[], removed: ReadonlySet<string>): I[] {
  const places = new Map<string, I>();
  for (const item of [...items].sort(inOrder)) places.set(placeOf(item), item);
  return [...places].flatMap(([place, item]) => (removed.has(place) ? [] : [item]));
}

/** The lines, reservations and handovers that changes have marked as removed or undone. */
const markedAs = ({ changes }: StoredPurchaseOrder, mark: 'removed' | 'undone'): ReadonlySet<string> =>
  new Set(changes.flatMap(({ of = [], set }) => (set[mark] ? of : [])));

/**
 * Answers the changes without those that were taken back: an expense that somebody has deleted pays for
 * nothing.
 */
function standingChanges(order: StoredPurchaseOrder): StoredPurchaseOrder['changes'] {
  const takenBack = markedAs(order, 'undone');
  return order.changes.filter(({ id }) => !takenBack.has(id)).sort(inOrder);
}

/** The payments for an order: two where two devices apart have paid in different ways. */
export const paymentsFor = (order: StoredPurchaseOrder): StoredPurchaseOrder['changes'] =>
  standingChanges(order).filter(({ set }) => set.paymentMethod);

/** The last change that sets a field holds: two people who change different ones both keep theirs. */
function detailsOf(changes: StoredPurchaseOrder['changes']): Partial<PurchaseDetails> {
  const details: Record<string, unknown> = {};
  for (const { of, set } of changes) if (!of) Object.assign(details, set);
  return Object.fromEntries(
    Object.entries(details).filter(([, value]) => value !== null && value !== undefined),
  );
}

const bare = <I extends Placed>({
  seq: _seq,
  at: _at,
  deviceId: _device,
  sittingId: _sitting,
  ...item
}: I) => {
  const { sentBy: _sender, place: _place, id: _id, ...rest } = item;
  return rest;
};

/**
 * Sorts by what people knew. Somebody who cancels an order and knows of its goods writes later than they
 * came: goods with the same number came unheard, and count.
 */
const withArrivalsLast = (a: Item, b: Item) =>
  a.seq - b.seq || Number('lineId' in a) - Number('lineId' in b) || inOrder(a, b);

function stageOf(
  { changes, arrivals }: StoredPurchaseOrder,
  items: readonly PurchaseOrderItem[],
): Pick<PurchaseOrder, 'status' | 'cancelledFromStatus'> {
  const stages = changes.filter(({ of, set }) => !of && set.stage);
  const steps = [...stages, ...arrivals.filter(({ isClaim }) => !isClaim)].sort(withArrivalsLast);
  const arrived = nextPurchaseOrderStatus(items);
  let [status, before]: PurchaseOrderStatus[] = ['draft'];
  for (const step of steps) {
    const stage: PurchaseStage | undefined = 'set' in step ? (step.set.stage ?? undefined) : undefined;
    if (stage === 'cancelled') before = status;
    // Whatever has arrived by then, the last word is that something did, or went back.
    status = stage ?? arrived ?? ('isUndone' in step && step.isUndone ? 'draft' : status) ?? 'draft';
  }
  // A line that was cut down to what had arrived leaves nothing to wait for.
  const isComplete = arrived === 'received' && items.some(({ receivedQty = 0 }) => receivedQty > 0);
  if (isComplete && (status === 'draft' || status === 'sent')) status = 'received';
  return { status: status ?? 'draft', ...(before && { cancelledFromStatus: before }) };
}

const metersOf = (pieces: readonly Standing[]) => sumOf(pieces.map(({ meters }) => meters));
const quantityOf = (pieces: readonly Standing[]) => sumOf(pieces.map(({ from, to }) => to - from));

/**
 * Lines and reservations that are wanted no more. Who takes a line out may not have heard of what has come of it: that is in stock,
 * its supplier wants to be paid, and it stays promised to whom it was.
 */
function goneFrom(order: StoredPurchaseOrder): ReadonlySet<string> {
  const lineOf = new Map(order.reservations.map((item) => [placeOf(item), item.lineId]));
  const hasCome = (lineId: string) => quantityOf(standingOf(lineId, order.arrivals, () => false)) > 0;
  return new Set(
    order.changes.flatMap(({ of = [], set }) => {
      if (!set.removed) return [];
      const kept = new Set(of.filter(hasCome));
      return of.filter((id) => !kept.has(id) && !kept.has(lineOf.get(id) ?? ''));
    }),
  );
}

/** The pieces of each line that are here, and whose they are. */
export function piecesOf(order: StoredPurchaseOrder): (lineId: string) => Standing[] {
  const reserved = new Set(standingPlaces(order.reservations, goneFrom(order)).map(placeOf));
  return (lineId) => standingOf(lineId, order.arrivals, (id) => reserved.has(id));
}

/** The line for as much as has come of it. */
function asArrived(line: PurchaseLine, received: number): PurchaseLine {
  const { orderedQty, baseUnitQuantity, orderedMeters, orderedWeightKg } = line;
  const grown = (amount: number | undefined) => inProportion(amount, orderedQty, received);
  return {
    ...line,
    orderedQty: received,
    ...(baseUnitQuantity !== undefined && { baseUnitQuantity: grown(baseUnitQuantity) }),
    ...(orderedMeters !== undefined && { orderedMeters: grown(orderedMeters) }),
    ...(orderedWeightKg !== undefined && { orderedWeightKg: grown(orderedWeightKg) }),
  };
}

function itemsOf(order: StoredPurchaseOrder): PurchaseOrderItem[] {
  const removed = markedAs(order, 'removed');
  const gone = goneFrom(order);
  const takenBack = markedAs(order, 'undone');
  const reservations = standingPlaces(order.reservations, gone);
  const firstOf = new Map([...order.reservations].reverse().map((item) => [placeOf(item), item]));
  const hasArrivals = new Set(order.arrivals.map(({ lineId }) => lineId));
  const pieces = piecesOf(order);
  return standingPlaces(order.lines, gone).map((line): PurchaseOrderItem => {
    const id = placeOf(line);
    const here = hasArrivals.has(id) ? pieces(id) : [];
    const received = quantityOf(here);
    // Nobody waits for more of it.
    const isCutShort = removed.has(id) || received > line.orderedQty + TOLERANCE;
    const customerAllocations = reservations
      .filter(({ lineId }) => lineId === id)
      .map((reservation): CustomerAllocation => {
        const { lineId: _line, ...reserved } = bare(reservation);
        const place = placeOf(reservation);
        const own = here.filter(({ owner }) => owner === place);
        const receivedQuantity = Math.min(reserved.quantity, quantityOf(own));
        const wanted = removed.has(id) ? { ...reserved, quantity: receivedQuantity } : reserved;
        const released = order.handovers.filter(
          ({ id: handover, reservationId }) => reservationId === place && !takenBack.has(handover),
        );
        const releasedQuantity = Math.min(receivedQuantity, sumOf(released.map(({ quantity }) => quantity)));
        const first = firstOf.get(place) ?? reservation;
        return {
          ...wanted,
          id: place,
          receivedQuantity,
          ...(releasedQuantity > 0 && { releasedQuantity }),
          ...(wanted.meters !== undefined && { receivedMeters: metersOf(own) }),
          status: allocationStatus({ quantity: wanted.quantity, receivedQuantity, releasedQuantity }),
          createdAt: first.at,
          createdBy: first.sentBy?.id,
          updatedAt: reservation.at,
        };
      })
      .filter(({ quantity }) => quantity > 0 || !removed.has(id));
    const receivedMeters = metersOf(here);
    return {
      ...(isCutShort ? asArrived(bare(line), received) : bare(line)),
      id,
      purchaseOrderId: order.id,
      ...(hasArrivals.has(id) && { receivedQty: received }),
      ...(receivedMeters > 0 && { receivedMeters }),
      ...(customerAllocations.length > 0 && { customerAllocations }),
    };
  });
}

const bindingItems = ({ arrivals, changes }: StoredPurchaseOrder): Item[] => [
  ...arrivals.filter(({ isClaim, isUndone }) => !isClaim && !isUndone),
  ...changes.filter(({ set }) => set.expenseId || set.paymentMethod),
];

/** Goods came, or money went. */
export const isBinding = (order: StoredPurchaseOrder): boolean => bindingItems(order).length > 0;

/** And nobody has cancelled it since: whoever deletes the order doesn't know of them. The cloud asks the same. */
export function isBindingAfterAll(order: StoredPurchaseOrder): boolean {
  const cancelled = order.changes.filter(({ set }) => set.stage === 'cancelled').map(({ seq }) => seq);
  return bindingItems(order).some(({ seq }) => seq >= Math.max(0, ...cancelled));
}

/** The goods of an order that came without a price: it can't be paid before somebody knows it. */
export const withoutCost = ({ items }: PurchaseOrder): PurchaseOrderItem[] =>
  items.filter(({ unitCost, orderedQty }) => unitCost === null && orderedQty > 0);

const read = new WeakMap<StoredPurchaseOrder, PurchaseOrder>();

export function readPurchaseOrder(order: StoredPurchaseOrder): PurchaseOrder {
  const known = read.get(order);
  if (known) return known;
  const { id, businessId, branchId, poNumber, createdAt, updatedAt, arrivals } = order;
  const sorted = standingChanges(order);
  const items = itemsOf(order);
  const { stage: _stage, undone: _undone, removed: _removed, ...details } = detailsOf(sorted);
  const { status, cancelledFromStatus } = stageOf(order, items);
  const last = (stage: PurchaseStage) => sorted.findLast(({ of, set }) => !of && set.stage === stage);
  const [sent, draft, closed] = [last('sent'), last('draft'), last('closed')];
  const isSent = sent && (!draft || inOrder(sent, draft) > 0);
  const [paid, ...paidAgain] = paymentsFor(order);
  const arrival = [...arrivals].sort(inOrder).findLast(({ isClaim, isUndone }) => !isClaim && !isUndone);
  const isReceived = status === 'received' || status === 'closed';
  const first = [...order.lines].sort(inOrder)[0] ?? sorted[0];
  const view: PurchaseOrder = {
    ...details,
    supplierId: details.supplierId ?? '',
    supplierName: details.supplierName ?? '',
    id,
    businessId,
    branchId,
    poNumber,
    status,
    items,
    createdAt,
    updatedAt,
    totalAmount: items.reduce((sum, { orderedQty, unitCost }) => sum + orderedQty * (unitCost ?? 0), 0),
    createdBy: first?.sentBy?.name,
    ...(cancelledFromStatus && { cancelledFromStatus }),
    ...(isSent && { sentAt: sent.at }),
    ...(arrival && { receivedBy: arrival.sentBy?.name }),
    ...(arrival && isReceived && { receivedAt: arrival.at }),
    ...(closed && status === 'closed' && { closedAt: closed.at, closedBy: closed.sentBy?.name }),
    ...(paid && { paidAt: paid.at }),
    ...(paid?.quantity && paidAgain.length === 0 && { paidAmount: paid.quantity }),
  };
  read.set(order, view);
  return view;
}

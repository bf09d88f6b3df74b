import { inProportion, sumOf, TOLERANCE } from '@/apps/korvel/offline/purchasing/pieces';
import type {
  CustomerAllocation,
  PurchaseLine,
  PurchaseOrder,
  PurchaseOrderItem,
  Reservation,
} from '@/apps/korvel/offline/purchasing/types';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import type { PurchaseAdditions } from './changePurchaseOrder';

/** The colour of a label for which nobody chose one. */
export const LABEL_COLOR = '#FACC15';

/** A line as forms give it, with the customer that it is for. */
export interface PurchaseOrderLineInput extends Omit<PurchaseLine, 'catalogSource'> {
  catalogSource?: PurchaseLine['catalogSource'];
  customerId?: string;
  customerName?: string;
  orderId?: string;
  orderNumber?: string;
  labelColor?: string;
  /** The line that this one continues. */
  existingItemId?: string;
  /** The reservation that its customer continues. */
  existingAllocationId?: string;
}

/** Fields of a line, without what forms say of its customer. Absent ones are left out. */
function lineOf(input: PurchaseOrderLineInput): PurchaseLine {
  const { customerId: _id, customerName: _name, orderId: _order, orderNumber: _number, ...line } = input;
  const { labelColor: _color, existingItemId: _item, existingAllocationId: _allocation, ...fields } = line;
  const known = Object.entries(fields).filter(([, value]) => value !== undefined && value !== '');
  return { catalogSource: 'inventory', ...Object.fromEntries(known) } as PurchaseLine;
}

const storedLine = (item: PurchaseOrderItem): PurchaseLine => {
  const { id: _id, purchaseOrderId: _order, receivedQty: _qty, receivedMeters: _m, ...line } = item;
  const { customerAllocations: _allocations, ...fields } = line;
  return fields;
};

/**
 * The line with what follows from its quantity and cost. One that continues another keeps its pack, which many forms don't
 * show: 2 boxes of 12 would become 2 pieces.
 */
function completeLine(input: PurchaseOrderLineInput, known?: PurchaseOrderItem): PurchaseLine {
  const line = lineOf(input);
  const isSameUnit = known && known.unit === line.unit;
  const pack = line.purchasePackQuantity ?? (isSameUnit ? known.purchasePackQuantity : undefined);
  const { orderedQty, unitCost } = line;
  const measured = known && {
    // Forms that don't measure hand on what was measured for the quantity of before.
    ...(line.orderedMeters === known.orderedMeters && {
      orderedMeters: inProportion(known.orderedMeters, known.orderedQty, orderedQty),
    }),
    ...(line.orderedWeightKg === known.orderedWeightKg && {
      orderedWeightKg: inProportion(known.orderedWeightKg, known.orderedQty, orderedQty),
    }),
  };
  const packed =
    pack && pack > 0
      ? {
          purchasePackName: line.purchasePackName ?? known?.purchasePackName ?? line.unit,
          purchasePackQuantity: pack,
          purchasePackCost: unitCost ?? undefined,
          baseUnitQuantity: sumOf([orderedQty * pack]),
        }
      : isSameUnit && known.baseUnitQuantity && !line.purchasePackQuantity
        ? { baseUnitQuantity: inProportion(known.baseUnitQuantity, known.orderedQty, orderedQty) }
        : {};
  return lineOf({ ...line, stockUnit: line.stockUnit ?? known?.stockUnit, ...measured, ...packed });
}

/** The line with a cost that nobody knew when it was ordered. */
export const withCost = (item: PurchaseOrderItem, unitCost: number): PurchaseLine =>
  completeLine({ ...storedLine(item), unitCost }, item);

const reservationOf = (lineId: string, input: PurchaseOrderLineInput, quantity: number): Reservation => {
  const { customerId, customerName = '', orderId, orderNumber, orderedMeters, orderedQty } = input;
  return {
    lineId,
    customerName: customerName.trim(),
    quantity,
    labelColor: input.labelColor || LABEL_COLOR,
    ...(customerId && { customerId }),
    ...(orderId && { orderId }),
    ...(orderNumber && { orderNumber }),
    ...(orderedMeters && { meters: inProportion(orderedMeters, orderedQty, quantity) }),
  };
};

type ReservationChange = { reservations: Array<Reservation & { place?: string }>; removed: string[] };

const isStarted = ({ receivedQuantity, releasedQuantity = 0 }: CustomerAllocation) =>
  receivedQuantity > 0 || releasedQuantity > 0;

/** Works out the reservations of a line that is revised in full. */
function reserveAgain(
  { id: lineId, orderedQty, customerAllocations: known = [] }: PurchaseOrderItem,
  input: PurchaseOrderLineInput,
): ReservationChange {
  const name = input.customerName?.trim();
  if (!name) return { reservations: [], removed: [] };
  const own = known.find(
    ({ id, customerId, customerName }) =>
      id === input.existingAllocationId ||
      (input.customerId !== undefined && customerId === input.customerId) ||
      customerName.toLowerCase() === name.toLowerCase(),
  );
  const left = (others: readonly CustomerAllocation[]) =>
    sumOf([input.orderedQty, ...others.map(({ quantity }) => -quantity)]);
  if (own) {
    const { receivedQuantity, releasedQuantity = 0, customerId, orderId, orderNumber, labelColor } = own;
    // A customer who gets the whole line gets it also when it grows; 4 of 10 stay 4.
    const isWhole = sumOf([orderedQty, ...known.map(({ quantity }) => -quantity)]) <= TOLERANCE;
    const free = left(known.filter((one) => one !== own));
    const quantity = Math.max(
      receivedQuantity,
      releasedQuantity,
      isWhole ? free : Math.min(free, own.quantity),
    );
    const next = reservationOf(
      lineId,
      {
        ...input,
        customerId: input.customerId ?? customerId,
        orderId: input.orderId ?? orderId,
        orderNumber: input.orderNumber ?? orderNumber,
        labelColor: input.labelColor ?? labelColor,
      },
      quantity,
    );
    const isSame = Object.entries(next).every(([field, value]) =>
      field === 'lineId' ? true : own[field as keyof CustomerAllocation] === value,
    );
    return { reservations: isSame ? [] : [{ ...next, place: own.id }], removed: [] };
  }
  const started = known.filter(isStarted);
  const quantity = Math.max(0, left(started));
  if (quantity === 0) return { reservations: [], removed: [] };
  return {
    reservations: [reservationOf(lineId, input, quantity)],
    removed: known.filter((one) => !isStarted(one)).map(({ id }) => id),
  };
}

/** The lines of a new order, each reserved for the customer that it names. */
export function newLines(inputs: readonly PurchaseOrderLineInput[]): PurchaseAdditions {
  const named = inputs.map((input) => ({ input, id: newUuid() }));
  return {
    lines: named.map(({ input, id }) => ({ ...completeLine(input), id })),
    reservations: named.flatMap(({ input, id }) =>
      input.customerName?.trim() ? [reservationOf(id, input, input.orderedQty)] : [],
    ),
  };
}

function checkLine({ productName, orderedQty }: PurchaseLine, receivedQty = 0) {
  if (!(Number.isFinite(orderedQty) && orderedQty > 0)) {
    throw new UserActionError(
      fillText('{productName} needs an ordered quantity greater than zero.', { productName }),
    );
  }
  if (orderedQty + TOLERANCE < receivedQty) {
    throw new UserActionError(
      fillText('{productName} cannot be revised below its already received quantity.', { productName }),
    );
  }
}

/**
 * Works out what changes of an order's lines. They are matched by id, and compared with the order as the form
 * had `seen` it: what another device has changed or added in between stays, unless somebody has touched the
 * same line.
 */
export function revisedLines(
  { items }: PurchaseOrder,
  inputs: readonly PurchaseOrderLineInput[],
  { seen, isInFull }: { seen: PurchaseOrder; isInFull: boolean },
): PurchaseAdditions {
  const byId = new Map(items.map((item) => [item.id, item]));
  const seenById = new Map(seen.items.map((item) => [item.id, item]));
  const continued = new Set(inputs.map(({ existingItemId }) => existingItemId));
  const gone = isInFull ? items.filter(({ id }) => seenById.has(id) && !continued.has(id)) : [];
  for (const { productName, receivedQty = 0, customerAllocations = [] } of gone) {
    if (receivedQty > 0 || customerAllocations.some(isStarted)) {
      throw new UserActionError(
        fillText('{productName} has received or delivered quantities and cannot be removed.', {
          productName,
        }),
      );
    }
  }
  const changes = inputs.map((input) => {
    const known = byId.get(input.existingItemId ?? '');
    const before = seenById.get(input.existingItemId ?? '') ?? known;
    const typed = completeLine(input, before);
    const isSame = known !== undefined && before !== undefined && sameRecord(storedLine(before), typed);
    const line = isSame ? storedLine(known) : typed;
    checkLine(line, known?.receivedQty);
    // Another device has taken the line out: one that nobody has touched here stays away.
    if (!known && before && sameRecord(storedLine(before), typed)) return {};
    if (!known) return newLines([input]);
    const again = isInFull ? reserveAgain(known, { ...input, ...line }) : { reservations: [], removed: [] };
    return {
      lines: isSame ? [] : [{ ...line, place: known.id }],
      reservations: again.reservations,
      changes: again.removed.length > 0 ? [{ of: again.removed, set: { removed: true as const } }] : [],
    };
  });
  const removed = gone.flatMap(({ id, customerAllocations = [] }) => [
    id,
    ...customerAllocations.map((one) => one.id),
  ]);
  return {
    lines: changes.flatMap(({ lines = [] }) => lines),
    reservations: changes.flatMap(({ reservations = [] }) => reservations),
    changes: [
      ...changes.flatMap((change) => change.changes ?? []),
      ...(removed.length > 0 ? [{ of: removed, set: { removed: true as const } }] : []),
    ],
  };
}

/** Nothing is ordered any more but what has arrived. */
export function linesAsArrived(order: PurchaseOrder): PurchaseAdditions {
  const arrived = order.items.flatMap((item) =>
    item.receivedQty ? [{ ...storedLine(item), existingItemId: item.id, orderedQty: item.receivedQty }] : [],
  );
  return revisedLines(order, arrived, { seen: order, isInFull: true });
}

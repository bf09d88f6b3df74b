import { addItems } from '@/apps/korvel/offline/orders/addItems';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Change, Order, OrderLine } from '@/apps/korvel/offline/orders/types';
import type { NewItem } from '@/apps/korvel/offline/store/addToLists';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { PageQuery, RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import { menuOfCart } from '@/apps/korvel/services/kitchen/menuService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { CENTAVO_TOLERANCE, roundMoney } from '@/platform/values/money';
import { randomLetters } from '@/platform/values/randomLetters';
import { searchForm } from '@/platform/values/searchForm';
import { withCalledOff } from './calledOff';
import {
  type CateringBooking,
  type CateringContent,
  cateringBookingOf,
  contentToAdd,
} from './cateringBooking';
import { type Branch, changeOrder, findOrder, type OrderRef, openOrder } from './changeOrder';
import { changesOf, detailsToChange, withUses } from './orderCart';
import { tellOfChange } from './tellKitchen';

const booking = async (order: Promise<Order>): Promise<CateringBooking> => cateringBookingOf(await order);

/** Dishes with what they are made of, and where. */
async function withKitchen(branch: Branch, lines: ReadonlyArray<NewItem<OrderLine>>, together: Together) {
  const menu = await menuOfCart(branch, lines, together);
  const placed = lines.map((line) => ({
    ...line,
    station: line.station && (menu.get(line.productId)?.preparationStation ?? line.station),
  }));
  return withUses(branch, placed, together);
}

/** Fails where nobody could cook for it or pay it. */
function checkBooking(order: Order): void {
  const { customerName, eventDate, pax = 0, pricePerPax = -1 } = readOrder(order).details;
  if (!customerName?.trim() || !eventDate || !(pax > 0) || !(pricePerPax >= 0)) {
    throw new UserActionError('Enter the client, event date, pax, and price per pax.');
  }
}

export type BookingList = 'upcoming' | 'owed' | 'past' | 'cancelled';

export interface BookingFilter extends Branch {
  show: BookingList;
  search?: string;
}

/** Each filter reads off an index: ten thousand past parties cost nothing. */
function queryOf({
  show,
  search,
}: BookingFilter): Pick<PageQuery, 'where' | 'params' | 'search' | 'descending'> {
  const today = philippineBusinessDate();
  const [where, params]: [string, string[]] = {
    upcoming: ["list = 'catering' AND due_at >= ?", [today]] as [string, string[]],
    owed: ['is_open = 1 AND balance > 0.009', []] as [string, string[]],
    past: ["list = 'catering' AND due_at < ?", [today]] as [string, string[]],
    cancelled: ["list = 'voided'", []] as [string, string[]],
  }[show];
  return {
    where: `kind = 'catering' AND ${where}`,
    params,
    search: searchForm(search),
    descending: show === 'past' || show === 'cancelled',
  };
}

/** Events that a café or restaurant was booked for. */
export const cateringWorkspaceService = {
  /** Reads bookings by the day of the event: the next one first, and of those that are over the last one. */
  async page(
    filter: BookingFilter,
    page: { after?: string | null; limit?: number } = {},
  ): Promise<RecordPage<CateringBooking>> {
    const { records, next } = await orders.page(filter, { ...queryOf(filter), by: 'due_at', ...page });
    return { records: records.map(cateringBookingOf), next };
  },

  async get(ref: OrderRef): Promise<CateringBooking | undefined> {
    const order = await findOrder(ref);
    return order?.kind === 'catering' ? cateringBookingOf(order) : undefined;
  },

  /** The figures of events to come, and of those that are still owed. */
  async figures(branch: Branch): Promise<{ booked: number; collected: number; due: number; count: number }> {
    const today = philippineBusinessDate();
    const sums = 'count(*) AS count, sum(total) AS booked, sum(max(balance, 0)) AS due';
    const parts = await Promise.all(
      [
        { where: "is_open = 1 AND kind = 'catering'" },
        // The plus keeps SQLite on the index of days: by `is_open` or `list` it would read all closed events.
        {
          where: "kind = 'catering' AND due_at >= ? AND +is_open = 0 AND +list = 'catering'",
          params: [today],
        },
      ].map((query) =>
        orders.select<{ count: number; booked: number | null; due: number | null }>(sums, branch, query),
      ),
    );
    const sumOf = (name: 'count' | 'booked' | 'due') =>
      roundMoney(parts.flat().reduce((sum, part) => sum + (part[name] ?? 0), 0));
    const [booked, due] = [sumOf('booked'), sumOf('due')];
    return { booked, due, collected: roundMoney(booked - due), count: sumOf('count') };
  },

  /** Books an event. Under a known id there is nothing to book: a form that was sent twice books once. */
  create: (
    input: Branch & CateringContent & Pick<Order, 'vertical'> & { id?: string },
  ): Promise<CateringBooking> =>
    booking(
      (async () => {
        const { userId: createdBy } = await requireRight('pos.use');
        const { businessId, branchId, vertical, id } = input;
        const known = id && (await findOrder({ businessId, branchId, orderId: id }));
        if (known) return known;
        const number = `CAT-${philippineBusinessDate().replaceAll('-', '')}-${randomLetters(6).toUpperCase()}`;
        return openOrder(
          { id, businessId, branchId, vertical, createdBy, number, kind: 'catering' },
          async (order, together) => {
            const { lines = [], changes = [] } = contentToAdd(order, { menuSelections: [], ...input });
            const additions = {
              lines: await withKitchen(input, lines, together),
              changes: [...changesOf(detailsToChange(order, input.details)), ...changes],
            };
            checkBooking(addItems(order, additions, ''));
            return additions;
          },
        );
      })(),
    ),

  /**
   * Changes a booking. What was paid stays paid. `before` is the booking as the form had it: what others
   * changed meanwhile stays, too. A kitchen that has it hears of what is new right after; where it does not,
   * the booking is saved all the same.
   */
  async reviseBooking(
    ref: OrderRef & CateringContent & { before?: CateringContent },
  ): Promise<{ booking: CateringBooking; notSent?: string }> {
    const changed = await changeOrder(ref, async (order, together) => {
      const { isCancelled, details } = readOrder(order);
      if (isCancelled || details.stage === 'completed') {
        throw new UserActionError('Closed catering bookings cannot be edited.');
      }
      const set = detailsToChange(order, ref.details, ref.before?.details);
      const { lines = [], changes = [] } = contentToAdd(order, ref, ref.before);
      const additions = {
        lines: await withKitchen(ref, lines, together),
        changes: [...changesOf(set), ...changes],
      };
      const next = addItems(order, additions, '');
      checkBooking(next);
      if (readOrder(next).balance < -CENTAVO_TOLERANCE) {
        throw new UserActionError('The revised total cannot be below payments already received.');
      }
      return additions;
    });
    const notSent = await tellOfChange(ref, changed);
    return { booking: cateringBookingOf((await findOrder(ref)) ?? changed), notSent };
  },

  setStatus: (ref: OrderRef & { status: 'draft' | 'ready' | 'completed' }): Promise<CateringBooking> =>
    booking(
      changeOrder(ref, (order) => ({ changes: changesOf(detailsToChange(order, { stage: ref.status })) })),
    ),

  /** Voids a booking with what the kitchen has of it. Its payments are voided by themselves. */
  voidBooking: async (ref: OrderRef & { reason: string; by?: string }): Promise<CateringBooking> => {
    await requireRight('pos.use');
    const reason = ref.reason.trim();
    if (!reason) throw new UserActionError('Enter a void reason.');
    return booking(
      changeOrder(ref, (order, all) => {
        const of = readOrder(order).lines.flatMap(({ isCancelled, place }) => (isCancelled ? [] : place));
        const changes: Array<NewItem<Change>> = [
          { set: { stage: 'cancelled' }, reason },
          { of, set: { cancelled: true }, reason },
        ];
        return withCalledOff(order, { changes }, { reason, by: ref.by }, all);
      }),
    );
  },
};

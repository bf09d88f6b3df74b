import { addItems } from '@/apps/korvel/offline/orders/addItems';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { CENTAVO_TOLERANCE } from '@/platform/values/money';
import { randomLetters } from '@/platform/values/randomLetters';
import {
  type CateringBooking,
  type CateringContent,
  cateringBookingOf,
  contentToAdd,
} from './cateringBooking';
import { type Branch, changeOrder, type OrderRef, openOrder } from './changeOrder';
import { changesOf, detailsToChange } from './orderCart';
import { verticalPosService } from './verticalPosService';

const booking = async (order: Promise<Order>): Promise<CateringBooking> => cateringBookingOf(await order);

/** Fails where nobody could cook for it or pay it. */
function checkBooking(order: Order): void {
  const { customerName, eventDate, pax = 0, pricePerPax = -1 } = readOrder(order).details;
  if (!customerName?.trim() || !eventDate || !(pax > 0) || !(pricePerPax >= 0)) {
    throw new UserActionError('Enter the client, event date, pax, and price per pax.');
  }
}

/** Events that a café or restaurant was booked for. */
export const cateringWorkspaceService = {
  /** The next one first, whatever became of the others. */
  async list(branch: Branch): Promise<CateringBooking[]> {
    const query = { where: "kind = 'catering'", order: 'is_open DESC, created_at DESC', limit: 500 };
    return (await orders.find(branch, query)).map(cateringBookingOf);
  },

  create: (input: Branch & CateringContent & Pick<Order, 'vertical'>): Promise<CateringBooking> =>
    booking(
      (async () => {
        const { userId: createdBy } = await requireRight('pos.use');
        const { businessId, branchId, vertical } = input;
        const number = `CAT-${philippineBusinessDate().replaceAll('-', '')}-${randomLetters(6).toUpperCase()}`;
        return openOrder({ businessId, branchId, vertical, createdBy, number, kind: 'catering' }, (order) => {
          const { lines, changes = [] } = contentToAdd(order, { menuSelections: [], ...input });
          const additions = {
            lines,
            changes: [...changesOf(detailsToChange(order, input.details)), ...changes],
          };
          checkBooking(addItems(order, additions, ''));
          return additions;
        });
      })(),
    ),

  /** What was paid stays paid. */
  reviseBooking: (ref: OrderRef & CateringContent): Promise<CateringBooking> =>
    booking(
      changeOrder(ref, (order) => {
        const { isCancelled, details } = readOrder(order);
        if (isCancelled || details.stage === 'completed') {
          throw new UserActionError('Closed catering bookings cannot be edited.');
        }
        const { lines, changes = [] } = contentToAdd(order, ref);
        const additions = { lines, changes: [...changesOf(detailsToChange(order, ref.details)), ...changes] };
        const next = addItems(order, additions, '');
        checkBooking(next);
        if (readOrder(next).balance < -CENTAVO_TOLERANCE) {
          throw new UserActionError('The revised total cannot be below payments already received.');
        }
        return additions;
      }),
    ),

  /** Of a deposit, an instalment or the rest: stored with the sale that took it. */
  async recordPayment(ref: OrderRef & { transaction: SaleTransaction }, together: Together): Promise<void> {
    await changeOrder(
      ref,
      (order) => {
        const { total } = ref.transaction;
        const isKnown = order.payments.some(({ id }) => id === ref.transaction.id);
        if (!isKnown && !(total > 0 && total <= readOrder(order).balance + CENTAVO_TOLERANCE)) {
          throw new UserActionError(
            'Payment must be greater than zero and cannot exceed the booking balance.',
          );
        }
        return {};
      },
      together,
    );
    await verticalPosService.settleOrder(ref, together);
  },

  setStatus: (ref: OrderRef & { status: 'draft' | 'ready' | 'completed' }): Promise<CateringBooking> =>
    booking(
      changeOrder(ref, (order) => ({ changes: changesOf(detailsToChange(order, { stage: ref.status })) })),
    ),

  /** With what the kitchen has of it. Its payments are voided by themselves. */
  voidBooking: async (ref: OrderRef & { reason: string }): Promise<CateringBooking> => {
    await requireRight('pos.use');
    const reason = ref.reason.trim();
    if (!reason) throw new UserActionError('Enter a void reason.');
    return booking(
      changeOrder(ref, (order) => {
        const of = readOrder(order).lines.flatMap(({ isCancelled, place }) => (isCancelled ? [] : place));
        return {
          changes: [
            { set: { stage: 'cancelled' }, reason },
            { of, set: { cancelled: true }, reason },
          ],
        };
      }),
    );
  },
};

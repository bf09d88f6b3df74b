import { likenessOf } from '@/apps/korvel/offline/pos/alikeGoods';
import { inOrder } from '@/apps/korvel/offline/sync/joinLists';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { rankOf } from './kitchenSteps';
import type { KitchenStep, Order, OrderLine, OrderPayment } from './types';

/** A line as the kitchen has it. */
interface Dish {
  line: OrderLine;
  kitchen?: KitchenStep;
  isCancelled: boolean;
  calledOff?: number;
}

/** Whether a cook had finished the dish by the time its money went back. */
const wasMadeBy = ({ changes }: Order, refund: OrderPayment, lineId: string): boolean =>
  changes.some(
    (change) =>
      change.of?.includes(lineId) &&
      (change.set.isDone === true || rankOf(change.set.kitchen ?? undefined) >= rankOf('ready')) &&
      inOrder(change, refund) < 0,
  );

/**
 * How much of each line nobody makes any more, as its money went back before it was ready. A receipt names dishes that are alike once,
 * by the first of them.
 */
function refundedUnmade(order: Order, made: readonly Dish[]): ReadonlyMap<string, number> {
  const off = new Map<string, number>();
  for (const refund of order.payments) {
    const sold = order.payments.find(({ id }) => id === refund.of)?.lineIds ?? [];
    for (const [lineId, { quantity }] of Object.entries(refund.refunded ?? {})) {
      const named = made.find(({ line }) => line.id === lineId);
      const likeness = named && likenessOf(named.line);
      const isSame = ({ line }: Dish) =>
        line.id === lineId ||
        (likeness !== undefined && sold.includes(line.id) && sameRecord(likenessOf(line), likeness));
      let left = quantity;
      for (const { line, kitchen, isCancelled } of made.filter(isSame)) {
        if (!kitchen || isCancelled || wasMadeBy(order, refund, line.id)) continue;
        const part = Math.min(left, line.quantity - (off.get(line.id) ?? 0));
        off.set(line.id, (off.get(line.id) ?? 0) + part);
        left -= part;
      }
    }
  }
  return off;
}

/** The lines as the kitchen still has to make them. What they took out of the stock stays out: the refund has not brought it back. */
export function withoutRefunded<Made extends Dish>(order: Order, made: readonly Made[]): readonly Made[] {
  if (!order.payments.some(({ refunded }) => refunded)) return made;
  const off = refundedUnmade(order, made);
  return made.map((state) => {
    const calledOff = off.get(state.line.id) ?? 0;
    if (calledOff <= 0) return state;
    const isCancelled = calledOff >= state.line.quantity;
    return {
      ...state,
      ...(isCancelled ? { isCancelled } : { calledOff: (state.calledOff ?? 0) + calledOff }),
    };
  });
}

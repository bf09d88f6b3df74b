import type { Item } from '@/apps/korvel/offline/store/recordKinds';
import { newUuid } from '@/platform/values/newUuid';
import type { Order } from './records';

type Lists = Pick<Order, 'lines' | 'sends' | 'payments' | 'releases' | 'turns' | 'changes' | 'receipts'>;

/** Without what every item is given. Two devices that may do the same at once name it by its matter. */
export type NewItem<I extends Item> = Omit<I, 'id' | 'seq' | 'at' | 'deviceId'> & { id?: string };

export type Additions = { [List in keyof Lists]?: ReadonlyArray<NewItem<Lists[List][number]>> };

const ORDER_LISTS = ['lines', 'sends', 'payments', 'releases', 'turns', 'changes', 'receipts'] as const;

/** The order with these items behind all that are known; the very same where it has them already. */
export function addItems(order: Order, additions: Additions, deviceId: string): Order {
  const at = new Date().toISOString();
  let seq = ORDER_LISTS.reduce(
    (most, list) => order[list].reduce((high, item) => Math.max(high, item.seq), most),
    0,
  );
  let next = order;
  for (const list of ORDER_LISTS) {
    const known = new Set(order[list].map(({ id }) => id));
    const fresh = (additions[list] ?? []).flatMap((item) => {
      if (item.id !== undefined && known.has(item.id)) return [];
      seq += 1;
      return [{ ...item, id: item.id ?? newUuid(), seq, at, deviceId }];
    });
    if (fresh.length > 0) next = { ...next, [list]: [...order[list], ...fresh] };
  }
  return next;
}

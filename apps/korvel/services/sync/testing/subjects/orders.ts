import { randomUUID } from 'node:crypto';
import type { OperationalOrderLine } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import type { Subject } from '@/apps/korvel/services/sync/testing/schedule';

const load = (): typeof import('@/apps/korvel/offline/kitchen/kitchenRecords') =>
  require('@/apps/korvel/offline/kitchen/kitchenRecords');

/** Orders that every till adds lines to: each line has to be there in the end, on every device. */
export function orders(session: KorvelSession): Subject<ReturnType<typeof load>> {
  const { businessId, branchId } = session;
  const added = new Set<string>();
  return {
    load,
    async act({ operationalOrders }, random) {
      const known = await operationalOrders.find(session, { order: 'id' });
      const order = known[Math.floor(random() * known.length)];
      const line = { id: randomUUID() } as OperationalOrderLine;
      if (order && random() < 0.7) {
        await operationalOrders.save([{ ...order, lines: [...(order.lines ?? []), line] }]);
      } else {
        await operationalOrders.save([
          { id: randomUUID(), businessId, branchId, lines: [line], updatedAt: '' },
        ]);
      }
      added.add(line.id);
    },
    async read({ operationalOrders }) {
      const found = await operationalOrders.find(session);
      return found.flatMap(({ lines = [] }) => lines.map(({ id }) => id)).sort();
    },
    expected: () => [...added].sort(),
    reset: { tables: ['korvel_operational_orders'], forget: () => added.clear() },
  };
}

import { useEffect, useRef } from 'react';
import type { Branch } from '@/apps/korvel/services/orders/changeOrder';
import { kitchenOrderToneService } from '@/apps/korvel/services/preparation/kitchenOrderTone';
import {
  type KitchenQueue,
  kitchenQueueService,
} from '@/apps/korvel/services/preparation/kitchenQueueService';

/**
 * Sounds once for whatever has come in or was changed since the screen was opened, and tells the tills that it is on this display.
 */
export function useNewOrders(
  { businessId, branchId }: Branch,
  queue: KitchenQueue | undefined,
  station = '',
) {
  const seen = useRef<{ of: string; ids: Set<string> }>(null);
  const of = `${businessId}:${branchId}:${station}`;
  useEffect(() => {
    if (!queue) return;
    const { cards, unconfirmedIds } = queue;
    const deliveries = cards.flatMap((card) => card.deliveries);
    const known = seen.current?.of === of ? seen.current.ids : undefined;
    const isNew = deliveries.some((id) => !known?.has(id));
    if (known && isNew) void kitchenOrderToneService.play();
    seen.current = { of, ids: new Set([...(known ?? []), ...deliveries]) };
    // An order that can't be confirmed now is confirmed with the next change.
    kitchenQueueService.acknowledge({ businessId, branchId }, unconfirmedIds).catch(() => undefined);
  }, [of, businessId, branchId, queue]);
}

import { useEffect, useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { OrderRow } from '@/apps/korvel/services/orders/rows/orderRow';
import { hasKitchenDisplay, missedSince } from '@/apps/korvel/services/preparation/kitchenSilence';

/** Whether the kitchen's display has not shown the order yet. It arrives by itself; somebody may want to tell the cook. */
export function useMissedByKitchen(row: OrderRow): boolean {
  const order = row.source !== 'sale' && row.prepStatus === 'sent' ? row.raw : undefined;
  const since = order && missedSince(order);
  const branch = order && { businessId: order.businessId, branchId: order.branchId };
  const { value: hasDisplay = false } = useLoaded({
    of: since === undefined ? undefined : branch,
    load: async () => branch !== undefined && hasKitchenDisplay(branch),
  });
  const [passed, setPassed] = useState<number>();
  useEffect(() => {
    if (since === undefined) return;
    const timer = setTimeout(() => setPassed(since), Math.max(0, since - Date.now()));
    return () => clearTimeout(timer);
  }, [since]);
  return hasDisplay && since !== undefined && passed === since;
}

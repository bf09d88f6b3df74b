import { startStockCount } from '@/apps/korvel/components/inventory/startStockCount';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { confirm, notify } from '@/platform/device/dialogs';

/** Tells of goods that have yet to be counted, and begins the count for those who may. */
export function useStockCountOffer(scope: BranchScope) {
  const mayCount = useCan('stock_count.manage');
  return async (title: string, message: string) => {
    if (!mayCount) return notify(title, message);
    const wants = await confirm({ title, message, confirmLabel: 'Count stock', cancelLabel: 'Later' });
    const countId = wants ? await startStockCount(scope) : undefined;
    if (countId) await pushRoute(`/korvel/stock-count?countId=${countId}`);
  };
}

import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { confirm, notify } from '@/platform/dialogs';

/** Says why something can't be sold yet, and leads those who may count to where that ends. */
export function useStockCountOffer() {
  const mayCount = useCan('stock_count.manage');
  return async (title: string, message: string) => {
    if (!mayCount) return notify(title, message);
    const wants = await confirm({ title, message, confirmLabel: 'Count stock', cancelLabel: 'Later' });
    if (wants) pushRoute('/korvel/stock-count');
  };
}

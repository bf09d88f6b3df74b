import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { deleteGoods } from '@/apps/korvel/services/inventory/deleteGoods';
import { wholeMenu } from '@/apps/korvel/services/kitchen/menu/readMenu';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { useAction } from '@/ui/useAction';

/** A menu that begins anew: all dishes go, after a question that says how many. */
export function useMenuDeletion(scope: BranchScope) {
  const [progress, setProgress] = useState('');
  const { act } = useAction<'delete'>(sayFailure('Menu items not deleted'));
  const ask = () =>
    act('delete', async () => {
      const items = await wholeMenu(scope);
      const agreed = await confirm({
        title: 'Delete all menu items?',
        message: fillText(
          'To be deleted: {count}. They go from the menu, the till and the stock, on every device. Ingredients stay. This cannot be undone.',
          { count: items.length },
        ),
        confirmLabel: 'Delete Permanently',
        destructive: true,
      });
      if (!agreed) return;
      const tell = (done: number) =>
        setProgress(fillText('{done} of {total}', { done, total: items.length }));
      tell(0);
      await deleteGoods(scope, items, tell).finally(() => setProgress(''));
    });
  return { ask, progress };
}

import { useEffect } from 'react';
import { subscribeWorkspacePricingUpdates } from '@/apps/korvel/services/catalog/workspacePricingUpdates';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';

/** Says why a price that was typed did not stay. */
export function usePricingNotices(): void {
  useEffect(
    () =>
      subscribeWorkspacePricingUpdates(({ itemName, updatedItems, authoritative }) => {
        if (authoritative || updatedItems === 0) return;
        void notify(
          'The main branch decides this price',
          fillText(
            '{name} costs here what it costs in the main branch. Change it there, or give this branch its own prices in Settings.',
            { name: itemName },
          ),
        );
      }),
    [],
  );
}

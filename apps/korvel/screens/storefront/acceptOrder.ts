import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';

/**
 * Confirms what a customer has ordered. Where some of it is not there any more, it says so first: once accepted, the kitchen begins, or the
 * customer is asked to pay.
 */
export async function acceptOrder(branch: BranchScope, orderId: string): Promise<void> {
  const missing = await onlineStoreService.soldSince(branch, orderId);
  const isWanted =
    missing.length === 0 ||
    (await confirm({
      title: 'Not enough is left',
      message: fillText(
        'There is not enough left of: {items}. Call the customer first. If you accept it, change their bill at the till.',
        { items: missing.join(', ') },
      ),
      confirmLabel: 'Accept order',
    }));
  if (isWanted) await onlineStoreService.decideOrder(branch, orderId, 'approve');
}

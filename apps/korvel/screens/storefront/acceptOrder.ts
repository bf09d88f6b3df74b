import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';

/** Confirms what a customer has ordered, and says what of it is not there any more. */
export async function acceptOrder(branch: BranchScope, orderId: string): Promise<void> {
  const missing = await onlineStoreService.acceptOrder(branch, orderId);
  if (missing.length === 0) return;
  await notify(
    'Order accepted',
    fillText('There is not enough left of: {items}. Tell the customer, and change their bill at the till.', {
      items: missing.join(', '),
    }),
  );
}

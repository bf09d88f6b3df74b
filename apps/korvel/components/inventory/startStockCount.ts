import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { stockCountService } from '@/apps/korvel/services/inventory/stockCountService';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';

/** Answers the id of the new count; whoever pressed has been told when there is none. */
export async function startStockCount(scope: BranchScope): Promise<string | undefined> {
  try {
    return (await stockCountService.createDraft(scope)).id;
  } catch (error) {
    await notify('Stock count was not started', sanitizeError(error));
    return undefined;
  }
}

import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { reprintReceiptAsync } from '@/apps/korvel/services/printing/receiptPrinting';
import type { ReceiptSale } from '@/apps/korvel/services/printing/saleReceipt';
import { notify } from '@/platform/device/dialogs';
import { useAction } from '@/ui/useAction';

const unsent = { printed: false, message: 'Could not send to printer.' };

/** Prints in the background: the next customer does not wait for paper. A second press meanwhile is no second copy. */
export function usePrintReceipt(sales: readonly ReceiptSale[]): () => void {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const { act } = useAction<'print'>();
  return () => {
    void act('print', async () => {
      const scope = { businessId, branchId, businessVertical: vertical.id };
      const { printed, message } = await reprintReceiptAsync(sales, scope).catch(() => unsent);
      if (!printed && message) await notify('Print', message);
    });
  };
}

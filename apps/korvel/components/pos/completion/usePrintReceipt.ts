import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { reprintReceiptAsync } from '@/apps/korvel/services/printing/receiptPrinting';
import { notify } from '@/platform/dialogs';

/** Prints in the background: the next customer does not wait for paper. */
export function usePrintReceipt(sale: SaleTransaction): () => void {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  return () => {
    void reprintReceiptAsync(sale, { businessId, branchId, businessVertical: vertical.id }).then(
      ({ printed, message }) => (printed || !message ? undefined : notify('Print', message)),
      () => undefined,
    );
  };
}

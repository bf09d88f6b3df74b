import type { ReceiptMetadata } from '@/apps/korvel/offline/printing/receiptRecords';
import { reprintReceipt } from '@/apps/korvel/services/printing/receiptReprint';

/** Prints a receipt once more, and answers how that went. */
export async function printAgain(receipt: ReceiptMetadata): Promise<{ printed: boolean; message: string }> {
  const { printed, message } = await reprintReceipt(receipt, 'Printed again from Files & Receipts').catch(
    (error) => ({ printed: false, message: error instanceof Error ? error.message : '' }),
  );
  return { printed, message: message || (printed ? 'Printed.' : 'Print failed.') };
}

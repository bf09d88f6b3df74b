import type { ReceiptMetadata } from '@/apps/korvel/offline/printing/receiptRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import type { PrintResult } from './printerAdapters';
import { reprintReceiptAsync } from './receiptPrinting';
import { receiptService } from './receiptService';

/** Prints an earlier receipt, and notes that there are more of it. */
export async function reprintReceipt(receipt: ReceiptMetadata, reason: string): Promise<PrintResult> {
  const { businessId, id, transactionId } = receipt;
  const sale = await salesLedger.get({ businessId }, transactionId);
  if (!sale) throw new Error('The sale of this receipt is not on this device.');
  const result = await reprintReceiptAsync(sale);
  if (result.printed) {
    const session = await getKorvelSession().catch(() => null);
    await receiptService.recordReprint({ businessId }, id, { reprintedBy: session?.userId, reason });
  }
  return result;
}

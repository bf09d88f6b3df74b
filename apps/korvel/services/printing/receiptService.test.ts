import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { receiptService } from './receiptService';

test('the receipt of a sale that was voided is void', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  const now = new Date().toISOString();
  for (const [id, status] of Object.entries({ first: 'completed', second: 'voided' })) {
    const sale = { ...branch, id, status, createdAt: now, updatedAt: now, items: [], payments: [], total: 0 };
    await salesLedger.save([sale as unknown as SaleTransaction]);
    await receiptService.createReceiptMetadata({ ...branch, transactionId: id, receiptNumber: id });
  }
  const { records } = await receiptService.listReceipts('shop', 'main');
  const shown = records.map(({ receiptNumber, status }) => `${receiptNumber} ${status}`).sort();
  expect(shown).toEqual(['first metadata_ready', 'second voided']);
});

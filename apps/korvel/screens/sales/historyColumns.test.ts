import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { buildTransactionLedger } from '@/apps/korvel/services/sales/rules/transactionLedger';
import { exportedColumns } from './historyColumns';

test("a quarter's tax and each way of paying can be added up from the file", () => {
  const payments = [
    { method: 'cash', amount: 10 },
    { method: 'gcash', amount: 18 },
  ];
  const sale = { id: 's', items: [], payments, total: 28, taxTotal: 3, status: 'completed', createdAt: '1' };
  const voided = { ...sale, id: 'v', status: 'voided' };
  const refund = {
    id: 'r',
    transactionId: 's',
    amount: 14,
    status: 'confirmed',
    reason: '',
    createdAt: '2',
    tenderAllocations: [{ method: 'cash', amount: 14 }],
  };
  const entries = buildTransactionLedger(
    [sale, voided] as unknown as SaleTransaction[],
    [refund] as unknown as TransactionRefund[],
  );
  const sumOf = (name: string) =>
    entries.reduce(
      (sum, entry) => sum + Number(exportedColumns.find(({ title }) => title === name)?.value(entry)),
      0,
    );
  expect(['VAT', 'Cash', 'GCash', 'Maya', 'Total'].map(sumOf)).toEqual([1.5, 10, 18, 0, 14]);
});

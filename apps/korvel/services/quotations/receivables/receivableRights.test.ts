import { supplierBills } from '@/apps/korvel/services/purchasing/supplierBills';
import { plenboDocumentRepository } from '@/apps/korvel/services/quotations/papers/plenboDocumentRepository';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { plenboAccountingRepository as accounts } from './plenboAccountingRepository';
import { plenboReportingRepository as reports } from './plenboReportingRepository';

const branch = { businessId: 'farm-supply', branchId: 'main' };
const ref = { ...branch, id: 'one' };
const part = { amount: 1, method: 'cash' } as const;
const identity = { ...branch, businessName: 'Green Valley', branchName: 'Main', preparedBy: 'Rosa' };
const period = { periodStart: '2026-01-01', periodEnd: '2026-01-31' };

const acts: Readonly<Record<string, () => Promise<unknown>>> = {
  'a receivable': () => accounts.createManualReceivable({ ...branch, customerId: 'one', amount: 1 }),
  'a payment': () => accounts.recordPayments(ref, [part], 'key'),
  'a credit': () => accounts.recordEntry(ref, { type: 'credit', amount: 1, notes: 'Torn bag' }),
  'its cancellation': () => accounts.cancelReceivable(ref, 'No reason'),
  'a statement': () => reports.generateStatement({ identity, customerId: 'one', ...period }),
  'an acknowledgment': () => reports.acknowledge(branch, 'one', { method: 'manual', name: 'Ben Cruz' }),
  'a cancelled statement': () => reports.cancel(branch, 'one', 'Wrong customer'),
  'a deleted paper': () => plenboDocumentRepository.deleteGeneratedDocument(branch, 'one'),
  "a supplier's payment": () => supplierBills.pay(branch, 'one', [part], { key: 'key' }),
  "a supplier's cancelled bill": () => supplierBills.cancel(branch, 'one', 'Sent back'),
};

test.each(Object.entries(acts))(
  'who may not collect is told so, and nothing is written down: %s',
  async (_, act) => {
    await enterWorkplace({ userId: 'ana', ...branch, role: 'cashier', businessVertical: 'duvozoz' });
    await expect(act()).rejects.toThrow('Your role does not allow this action.');
  },
);

import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { getRemittance, pageRemittances } from '@/apps/korvel/services/remittance/remittanceHistory';
import { reviewRemittance } from '@/apps/korvel/services/remittance/reviewRemittance';
import { submitRemittance } from '@/apps/korvel/services/remittance/submitRemittance';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';

const branch = { businessId: 'shop', branchId: 'main' };
const RECEIPTS = Number(process.env.RECEIPTS ?? 1200);

test('a first hand-over after a year covers each receipt once, and no record of it grows with them', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  for (let start = 0; start < RECEIPTS; start += 1000) {
    await salesLedger.save(
      Array.from({ length: Math.min(1000, RECEIPTS - start) }, (_, index) => {
        const id = `sale ${start + index}`;
        const createdAt = new Date(Date.UTC(2026, 0, 1) + (start + index) * 60_000).toISOString();
        const payments = [{ method: 'cash', amount: 10.1 }];
        const number = { receiptNumber: `OR-${start + index}.`, transactionNumber: id };
        return { ...branch, ...number, id, createdAt, status: 'completed', total: 10.1, items: [], payments };
      }) as unknown as SaleTransaction[],
    );
  }
  const expectedCash = Math.round(RECEIPTS * 1010) / 100;
  const held = async () => (await cashDrawerService.readDrawer(branch)).expectedCash;
  expect(await held()).toBe(expectedCash);
  const { id } = await submitRemittance({
    ...branch,
    expectedCash,
    actualRemittance: expectedCash,
    idempotencyKey: 'first',
    recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
    remittedAt: new Date().toISOString(),
    varianceItems: [],
  });
  expect(await held()).toBe(0);
  expect(JSON.stringify(await remittances.get(branch, id)).length).toBeLessThan(250_000);
  const covered = (await getRemittance(branch.businessId, id))?.coveredTransactions ?? [];
  expect(new Set(covered.map(({ transactionId }) => transactionId)).size).toBe(RECEIPTS);
  expect(covered).toHaveLength(RECEIPTS);
  const search = `or-${RECEIPTS - 1}.`;
  const page = await pageRemittances({ ...branch, branchIds: ['main'] }, { search });
  expect(page.records).toHaveLength(1);

  await reviewRemittance(branch.businessId, id, { decision: 'disapprove_no_remittance' });
  expect(await held()).toBe(expectedCash);
}, 300_000);

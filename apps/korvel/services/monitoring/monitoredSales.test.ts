import { randomUUID } from 'node:crypto';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { pageMonitoredSales } from './monitoredSales';

test('whoever only watches a clinic reads its receipts, and not who was treated', async () => {
  const branch = { businessId: randomUUID(), branchId: randomUUID() };
  const place = { ...branch, businessVertical: 'clinic' } as const;
  const now = new Date().toISOString();
  const sale = { ...place, id: 'cut', customerId: 'luz', customerName: 'Luz', note: 'For Luz', total: 500 };
  await salesLedger.save([
    { ...sale, items: [], payments: [], status: 'completed', createdAt: now, updatedAt: now } as never,
  ]);
  const day = philippineBusinessDate(now);
  const read = async (role: 'owner' | 'owner_monitor'): Promise<SaleTransaction[]> => {
    await enterWorkplace({ userId: 'nena', ...place, role });
    const page = { after: null, limit: 5, isHere: true };
    return (await pageMonitoredSales(branch, { from: day, until: day }, page)).records;
  };
  expect(await read('owner')).toMatchObject([{ customerName: 'Luz' }]);
  const watched = await read('owner_monitor');
  expect(watched).toMatchObject([{ total: 500, customerName: 'A patient' }]);
  expect(JSON.stringify(watched)).not.toMatch(/luz/i);
});

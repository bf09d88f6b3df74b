import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { submitRemittance } from '@/apps/korvel/services/remittance/submitRemittance';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openShiftOf } from './openShift';

const till = { businessId: 'shop', branchId: 'main', posUnitId: 'till' };

test('the trail tells who worked a drawer, from its first cash to its hand-over', async () => {
  await enterWorkplace({ userId: 'nena', firstName: 'Nena', ...till, role: 'owner' });
  for (const [userId, cashierName] of [
    ['ana', 'Ana'],
    ['ben', 'Ben'],
    ['ben', 'Ben'],
    ['ana', 'Ana'],
  ]) {
    await writeTogether((together) => openShiftOf({ ...till, userId, cashierName }, together));
  }
  await submitRemittance({
    ...till,
    idempotencyKey: 'evening',
    expectedCash: 0,
    actualRemittance: 0,
    recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
    remittedAt: new Date().toISOString(),
    varianceItems: [],
  });
  const { rows } = await mutationAuditService.pageLocal({ ...till, limit: 20 });
  const told = rows.flatMap(({ summary, actor }) =>
    summary.startsWith('Cashbox') ? `${summary} · ${actor?.name}` : [],
  );
  expect(told.sort()).toEqual([
    'Cashbox handed to Ben · Ben',
    'Cashbox session closed on full remittance · Nena',
    'Cashbox session opened · Ana',
  ]);
});

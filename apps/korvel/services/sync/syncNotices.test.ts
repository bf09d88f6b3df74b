import { DEFAULT_REMINDER_PREFERENCES } from '@/apps/korvel/offline/notifications/notificationStores';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { registerOwnerBusinessSnapshot } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { setClock } from '@/apps/korvel/testing/clock';
import { newUuid } from '@/platform/values/newUuid';
import { syncNotices } from './syncNotices';

test('what waits for the cloud is told to a shop with an account, and to no other', async () => {
  setClock('2026-12-24T09:00:00+08:00');
  const branch = { businessId: newUuid(), branchId: newUuid() };
  const shop = { businessName: 'Aling Nena', businessType: 'retail', branchName: 'Palengke' } as const;
  const owner = { ownerUserId: 'nena', ownerName: 'Nena Cruz', country: 'Philippines', currency: 'PHP' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const ice = { categoryId: 'ice', categoryName: 'Ice', amount: 75, description: 'Yelo', date: '2026-12-24' };
  await expenseService.addExpense({ ...branch, ...ice });
  setClock('2026-12-24T15:00:00+08:00');
  const told = async (ownerEmail: string) => {
    await registerOwnerBusinessSnapshot({
      ...branch,
      ...shop,
      ...owner,
      timezone: 'Asia/Manila',
      ownerEmail,
    });
    return (await syncNotices.list(branch, DEFAULT_REMINDER_PREFERENCES)).map(({ title }) => title);
  };
  expect(await told('nena@tindahan.example')).toEqual(['Pending sync']);
  expect(await told('')).toEqual([]);
});

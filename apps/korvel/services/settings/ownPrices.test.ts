import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { ownPricesNeed } from './ownPrices';
import { setVoidPin } from './voidPinService';

test('the PIN that a branch needs for its own prices is set in the main branch', async () => {
  const like = {
    status: 'active',
    businessVertical: 'retail',
    activeUserCount: 0,
  } as const;
  await branchService.seedCachedBranches('shop', [
    { ...like, id: 'main', branchName: 'Main', isPrimary: true },
    { ...like, id: 'bayan', branchName: 'Bayan', isPrimary: false },
  ]);
  const standAt = (branchId: string) =>
    enterWorkplace({ userId: 'nena', businessId: 'shop', branchId, role: 'owner' });
  const opensAt = async () => (await ownPricesNeed()).map(({ at }) => at?.id);
  await standAt('bayan');
  await setVoidPin('2580');
  expect(await opensAt()).toEqual(['main', undefined]);
  await standAt('main');
  await setVoidPin('2580');
  await standAt('bayan');
  expect(await opensAt()).toEqual([undefined]);
});

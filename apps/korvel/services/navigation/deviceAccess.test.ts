import { offerRecoveryCode } from '@/apps/korvel/services/session/login/offerRecoveryCode';
import { isOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { leaveWorkplace } from '@/apps/korvel/services/session/workplace';
import { setVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { registerOwnerBusinessSnapshot } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { testDialogs } from '@/platform/testing/dialogs';
import { findDeviceAccess, openOwnBusiness } from './deviceAccess';

const nena = {
  businessId: 'store',
  branchId: 'main',
  ownerUserId: 'nena',
  ownerName: 'Nena Cruz',
  ownerEmail: '',
  businessName: 'Aling Nena',
  businessType: 'retail',
  branchName: 'Palengke',
  country: 'Philippines',
  currency: 'PHP',
  timezone: 'Asia/Manila',
};

test('whoever was left at the till of a second branch does not come back as the owner by logging out', async () => {
  const store = await registerOwnerBusinessSnapshot(nena);
  const branch = { status: 'active', activeUserCount: 1, businessVertical: 'retail' } as const;
  await branchService.seedCachedBranches('store', [
    { ...branch, id: 'main', branchName: 'Palengke', isPrimary: true },
    { ...branch, id: 'plaza', branchName: 'Plaza', isPrimary: false },
  ]);
  await openOwnBusiness(store);
  await setVoidPin('8642', { businessId: 'store', branchId: 'plaza' });
  await leaveWorkplace();
  await expect(openOwnBusiness(store)).rejects.toThrow('That is not the Owner PIN.');
  expect(await openOwnBusiness(store, '8642')).toBe('/korvel/dashboard');
});

test('an owner without an e-mail who has forgotten the PIN opens the shop with the code that she wrote down', async () => {
  await registerOwnerBusinessSnapshot(nena);
  const { businesses } = await findDeviceAccess();
  const [store] = businesses;
  if (!store) throw new Error('The business is gone.');
  await openOwnBusiness(store);
  await setVoidPin('8642');
  let isOver = false;
  const offered = offerRecoveryCode().finally(() => {
    isOver = true;
  });
  while (!testDialogs.shown() && !isOver) await new Promise((resolve) => setTimeout(resolve));
  const [code = ''] = /\d{4} \d{4}/.exec(testDialogs.shown()?.title ?? '') ?? [];
  testDialogs.press('I have written it down');
  await offered;
  // Whoever has one is asked no more: another would make it useless.
  await offerRecoveryCode();
  await cashierViewModeService.enter();
  const wrong = code === '1234 5678' ? '8765 4321' : '1234 5678';
  expect([await isOwnPassword(wrong), await isOwnPassword(code)]).toEqual([false, true]);

  await leaveWorkplace();
  for (const typed of ['1111', wrong]) {
    await expect(openOwnBusiness(store, typed)).rejects.toThrow('That is not the Owner PIN.');
  }
  expect(await openOwnBusiness(store, code)).toBe('/korvel/dashboard');
  expect(cashierViewModeService.isActiveSync()).toBe(false);
  await setVoidPin('9753', undefined, code);
  expect(await verifyVoidPin('9753')).toEqual({ authorized: true });
});

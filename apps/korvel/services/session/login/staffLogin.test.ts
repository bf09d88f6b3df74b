/** @jest-environment ./cloud/testing/appEnvironment.ts */

import {
  clearVerifiedKorvelSession,
  loadVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import {
  getLocalAccountStatus,
  setLocalAccountStatus,
} from '@/apps/korvel/services/session/accounts/localAccounts';
import { watchMembership } from '@/apps/korvel/services/session/accounts/membershipWatch';
import { signOutCurrentUser } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { restoreKorvelLaunchSession } from '@/apps/korvel/services/session/launch/launchSessionRestore';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { closeSockets, type TestCloud } from '@/cloud/testing/testCloud';
import { supabase } from '@/platform/cloud/supabase';
import { testAppState } from '@/platform/testing/appState';
import { logIn } from './logIn';

declare const testCloud: TestCloud;

afterEach(() => testCloud.calm());
afterAll(async () => {
  await supabase?.auth.stopAutoRefresh();
  await closeSockets(supabase ? [supabase] : []);
});

const emailOf = async ({ device }: Shop) => (await device.auth.getUser()).data.user?.email ?? '';

async function enter(email: string): Promise<string> {
  const result = await logIn({ email, password: 'kape2024', rememberMe: true, biometricUnlock: false });
  return result.type === 'refused' ? result.error.title : result.type === 'opened' ? result.route : '';
}

test('a login goes by what the business says today, not by what this device was told before', async () => {
  const cashier = await hire(testCloud, await openShop(testCloud), 'cashier');
  const email = await emailOf(cashier);
  const setStatus = (status: string) =>
    testCloud.sql(`update korvel_users set status = '${status}' where auth_user_id = '${cashier.user}'`);

  await setStatus('suspended');
  expect(await enter(email)).toBe('Account suspended.');
  await setStatus('terminated');
  expect(await enter(email)).toBe('Account terminated.');
  await setStatus('active');
  expect(await enter(email)).toBe('/korvel/pos');
  expect(await getLocalAccountStatus(email)).toBe('active');

  await signOutCurrentUser();
  await setLocalAccountStatus(email, 'suspended');
  await testCloud.set({ faults: [{ on: 'korvel_users', status: 503 }] });
  expect(await enter(email)).toBe('Account suspended.');
});

test('whoever is sent away from one branch leaves it at once, and goes on in the other', async () => {
  const shop = await openShop(testCloud);
  const cashier = await hire(testCloud, shop, 'cashier');
  const email = await emailOf(cashier);
  const [market] = await testCloud.sql(
    `insert into korvel_branches (business_id, branch_name) values ('${shop.business}', 'Market') returning id`,
  );
  await testCloud.sql(
    `insert into korvel_users (auth_user_id, business_id, branch_id, role_id)
     values ('${cashier.user}', '${shop.business}', '${market?.id}', 'cashier')`,
  );
  expect(await enter(email)).toBe('/korvel/pos');
  const session = await loadVerifiedKorvelSession();
  expect(session?.branchId).toBe(shop.branch);

  await testCloud.sql(
    `update korvel_users set status = 'inactive' where auth_user_id = '${cashier.user}' and branch_id = '${shop.branch}'`,
  );
  const ended = new Promise((resolve) => session && watchMembership(session, resolve));
  testAppState.set('active');
  expect(await ended).toBe('signed_out');
  expect(await enter(email)).toBe('/korvel/pos');
  expect((await loadVerifiedKorvelSession())?.branchId).toBe(market?.id);
});

test('a new till sells with the tax and the service charge of the business from its first sale on', async () => {
  const shop = await openShop(testCloud);
  const email = await emailOf(await hire(testCloud, shop, 'cashier'));
  const settings = { taxEnabled: true, taxRate: 12, serviceChargeEnabled: true, serviceChargeRate: 5 };
  await testCloud.sql(
    `update korvel_businesses set settings = '${JSON.stringify({ receiptProfile: settings })}'
     where id = '${shop.business}'`,
  );
  await signOutCurrentUser();
  await testCloud.set({ faults: [{ on: 'korvel_businesses', status: 503 }] });
  expect(await enter(email)).toBe('Login could not finish.');
  expect(await loadVerifiedKorvelSession()).toBeNull();
  await testCloud.calm();
  expect(await enter(email)).toBe('/korvel/pos');
  await testCloud.set({ offline: true });
  expect(await getBusinessProfile(shop.business)).toMatchObject(settings);
});

test('whoever logs in while the cloud still looks for the last user is not taken for them', async () => {
  const shop = await openShop(testCloud);
  const cashier = await hire(testCloud, shop, 'cashier');
  await enter(await emailOf(shop));
  await clearVerifiedKorvelSession();

  await testCloud.set({ delayMs: 1500 });
  const restoring = restoreKorvelLaunchSession();
  await new Promise((resolve) => setTimeout(resolve, 200));
  await testCloud.calm();
  expect(await enter(await emailOf(cashier))).toBe('/korvel/pos');
  await restoring;
  expect(await loadVerifiedKorvelSession()).toMatchObject({ userId: cashier.user, role: 'cashier' });
});

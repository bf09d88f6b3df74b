import { sittingsAt } from '@/apps/korvel/offline/devices/sittings';
import {
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import { listPasswordlessWorkspaces } from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { clearPendingAccountSecret } from '@/apps/korvel/services/session/login/offlinePassword';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { getBusinessProfile, saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { listOwnerBusinesses } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { getSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { openInAnotherTab } from '@/platform/testing/anotherTab';
import { openNewBusiness } from './ownerOnboarding';
import { hasWaitingWorkspaces, sendWaitingWorkspaces } from './ownerWorkspaceCreation';
import {
  createPasswordlessOwnerWorkspace,
  syncPendingPasswordlessOwnerWorkspace,
} from './passwordlessWorkspace';
import {
  clearPendingLocalAccount,
  createPendingLocalAccount,
  enterPendingLocalWorkspace,
  loadPendingLocalAccount,
  syncPendingLocalAccount,
} from './pendingLocalAccount';

interface CloudUser {
  id: string;
  email?: string;
}
const mockCloud = {
  online: true,
  /** The workspace is made, but the answer is lost on its way back. */
  losesAnswer: false,
  user: null as CloudUser | null,
  accounts: new Map<string, string>(),
  businesses: new Map<string, { name: string; owner?: string }>(),
  calls: 0,
  /** Accounts that were opened without an e-mail. */
  anonymous: 0,
};

jest.mock('@/platform/cloud/cloudProject', () => ({ isSupabaseConfigured: true }));
jest.mock('@/platform/cloud/supabase', () => ({
  supabase: {
    from: () => ({
      select: () => ({ eq: () => ({ single: async () => ({ error: new Error('fetch failed') }) }) }),
    }),
    async rpc(procedure: string, given: Record<string, string>) {
      if (!mockCloud.online) return { data: null, error: { message: 'Failed to fetch' } };
      if (!/create_(passwordless_)?owner_workspace/.test(procedure)) return { data: null, error: null };
      mockCloud.calls += 1;
      const { p_business_id: business_id = '', p_branch_id: branch_id, p_user_id: user_id } = given;
      mockCloud.businesses.set(business_id, { name: given.p_business_name ?? '', owner: mockCloud.user?.id });
      if (mockCloud.losesAnswer) return { data: null, error: { message: 'Network request failed' } };
      return { data: [{ business_id, branch_id, user_id, created: true }], error: null };
    },
  },
}));

jest.mock('@/apps/korvel/services/session/cloudSignIn/cloudAuthService', () => {
  const sessionOf = (user: CloudUser | null) => (user ? { user } : null);
  const reach = () => {
    if (!mockCloud.online) throw new Error('Failed to fetch');
  };
  return {
    getCurrentAuthSession: async () => sessionOf(mockCloud.user),
    async ensureAnonymousOwnerSession() {
      reach();
      if (mockCloud.user) return sessionOf(mockCloud.user);
      await new Promise(setImmediate);
      mockCloud.anonymous += 1;
      mockCloud.user = { id: `anonymous-owner${mockCloud.anonymous > 1 ? mockCloud.anonymous : ''}` };
      return sessionOf(mockCloud.user);
    },
    async signUpWithEmail(email: string, password: string) {
      reach();
      if (mockCloud.accounts.has(email)) throw new Error('User already registered');
      mockCloud.accounts.set(email, password);
      mockCloud.user = { id: `user of ${email}`, email };
    },
    async signInWithEmail(email: string, password: string) {
      reach();
      if (mockCloud.accounts.get(email) !== password) throw new Error('Invalid login credentials');
      mockCloud.user = { id: `user of ${email}`, email };
    },
  };
});

const shop = {
  ownerName: 'Ana Cruz',
  businessName: 'Kape ni Ana',
  businessType: 'cafe',
  verticalSettings: { foodServicePaymentFlow: 'pay_as_ordered' },
  branchName: '',
  location: '',
  country: 'Philippines',
  currency: '',
  timezone: '',
} as const;
const account = { ...shop, email: ' Ana@Example.ph ', password: 'maganda1' };

const cashierElsewhere = {
  userId: 'cashier',
  email: 'ben@example.ph',
  businessId: 'other',
  branchId: 'north',
  role: 'cashier',
} as const;

beforeEach(async () => {
  Object.assign(mockCloud, { online: true, losesAnswer: false, user: null, calls: 0, anonymous: 0 });
  mockCloud.accounts.clear();
  mockCloud.businesses.clear();
  await clearPendingLocalAccount();
});

test('without a network the owner has a business, a branch and a session at once', async () => {
  mockCloud.online = false;
  const { businessId, branchId, userId } = await createPasswordlessOwnerWorkspace(shop);
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    businessId,
    branchId,
    userId,
    role: 'owner',
    firstName: 'Ana',
  });
  expect(await getSelectedBusinessBranch()).toMatchObject({
    businessId,
    branchId,
    role: 'owner',
    businessVertical: 'cafe',
  });
  expect(await getBusinessProfile(businessId)).toMatchObject({
    businessName: 'Kape ni Ana',
    businessType: 'cafe',
    foodServicePaymentFlow: 'pay_as_ordered',
    currency: 'PHP',
  });
  expect(await branchService.getCachedBranches(businessId)).toMatchObject([
    { id: branchId, branchName: 'Main Branch' },
  ]);
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(false);
  expect(await listOwnerBusinesses()).toMatchObject([
    { businessId, syncStatus: 'pending', lastSyncError: expect.stringContaining('fetch') },
  ]);
});

test('the same ids reach the cloud once, however often the attempt broke off', async () => {
  mockCloud.online = false;
  const { businessId, branchId } = await createPasswordlessOwnerWorkspace(shop);
  const again = await createPasswordlessOwnerWorkspace({ ...shop, businessName: ' kape  NI ana ' });
  expect(again.businessId).toBe(businessId);
  await syncPendingPasswordlessOwnerWorkspace();
  Object.assign(mockCloud, { online: true, losesAnswer: true });
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(false);
  mockCloud.losesAnswer = false;
  await saveBusinessProfile({ businessId, businessName: 'Kape Ana' });
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(true);
  expect([...mockCloud.businesses]).toEqual([
    [businessId, { name: 'Kape ni Ana', owner: 'anonymous-owner' }],
  ]);
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    businessId,
    branchId,
    userId: 'anonymous-owner',
  });
  expect((await getBusinessProfile(businessId)).businessName).toBe('Kape Ana');
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(true);
  expect(mockCloud.calls).toBe(2);
});

test.each([
  { owner: 'without an account', setUp: () => createPasswordlessOwnerWorkspace(shop), anonymous: 1 },
  { owner: 'with an e-mail', setUp: () => createPendingLocalAccount(account), anonymous: 0 },
])('two tabs make the business of an owner $owner once, and open one account', async (given) => {
  mockCloud.online = false;
  await given.setUp();
  const other = openInAnotherTab(
    () => require('./ownerWorkspaceCreation') as typeof import('./ownerWorkspaceCreation'),
  );
  expect(await other.hasWaitingWorkspaces()).toBe(true);
  mockCloud.online = true;
  await Promise.all([sendWaitingWorkspaces(), other.sendWaitingWorkspaces()]);
  expect(await hasWaitingWorkspaces()).toBe(false);
  expect(mockCloud).toMatchObject({ anonymous: given.anonymous, calls: 1 });
});

test('typing the set-up of a business again opens it to its owner alone', async () => {
  mockCloud.online = false;
  await createPasswordlessOwnerWorkspace(shop);
  await saveVerifiedKorvelSession(cashierElsewhere);
  await expect(createPasswordlessOwnerWorkspace(shop)).rejects.toThrow(
    'Kape ni Ana is on this device already. Open it from the login page.',
  );
  await createPendingLocalAccount(account);
  await saveVerifiedKorvelSession(cashierElsewhere);
  const guess = { ...account, password: 'hulalang1' };
  const way = { kind: 'account', email: 'ana@example.ph', password: guess.password } as const;
  for (const attempt of [
    () => createPendingLocalAccount(guess),
    () => createPendingLocalAccount({ ...guess, businessName: 'Another' }),
    () => openNewBusiness(shop, { ...way, isAddingBusiness: false }),
  ]) {
    await expect(attempt()).rejects.toThrow('Email or password is incorrect.');
  }
  // Her account is in the cloud by now, and her password is not.
  mockCloud.online = true;
  await syncPendingLocalAccount();
  mockCloud.user = { id: 'ana', email: 'ana@example.ph' };
  await syncPendingLocalAccount();
  await saveVerifiedKorvelSession(cashierElsewhere);
  await expect(createPendingLocalAccount({ ...guess, businessName: 'Another' })).rejects.toThrow(
    'This email has a business on this device already.',
  );
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashierElsewhere);
});

test('a second business set up before the first has reached the cloud replaces nothing', async () => {
  mockCloud.online = false;
  const first = await createPasswordlessOwnerWorkspace(shop);
  const second = await createPasswordlessOwnerWorkspace({ ...shop, branchName: 'Makati' });
  mockCloud.online = true;
  await syncPendingPasswordlessOwnerWorkspace();
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(true);
  expect([...mockCloud.businesses.keys()].sort()).toEqual([first.businessId, second.businessId].sort());
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    businessId: second.businessId,
    userId: 'anonymous-owner',
  });
});

test('another business of an owner with an account stays behind the same login', async () => {
  const ana = { id: 'ana', email: 'ana@example.ph' };
  mockCloud.user = ana;
  const place = { businessId: 'first', branchId: 'main', role: 'owner' } as const;
  await saveVerifiedKorvelSession({ ...place, userId: ana.id, email: ana.email });
  mockCloud.online = false;
  const { businessId } = await createPasswordlessOwnerWorkspace(shop);
  expect(await loadVerifiedKorvelSession()).toMatchObject({ businessId, userId: ana.id, email: ana.email });
  expect(await listPasswordlessWorkspaces()).toEqual([]);
  // The cloud has forgotten the sign-in: until she logs in again, nobody else becomes the owner.
  Object.assign(mockCloud, { online: true, user: null });
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(false);
  expect(mockCloud).toMatchObject({ user: null, calls: 0 });
  mockCloud.user = ana;
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(true);
  expect(mockCloud.businesses.get(businessId)?.owner).toBe(ana.id);
});

test('a set-up that could not be kept leaves nothing that could reach the cloud', async () => {
  mockCloud.online = false;
  const write = keyValueStore.write;
  const full = jest.spyOn(keyValueStore, 'write').mockImplementation((changes) => {
    const keys = changes.set?.map(([key]) => key) ?? [];
    return keys.includes('korvel.selectedBusinessBranch.v1')
      ? Promise.reject(new Error('disk'))
      : write(changes);
  });
  await expect(createPasswordlessOwnerWorkspace(shop)).rejects.toThrow('disk');
  full.mockRestore();
  mockCloud.online = true;
  expect(await syncPendingPasswordlessOwnerWorkspace()).toBe(true);
  expect(mockCloud.calls).toBe(0);
});

test('an account made offline is signed up later, with its workspace under the same ids', async () => {
  mockCloud.online = false;
  const { localBusinessId, localBranchId } = await createPendingLocalAccount(account);
  expect(await syncPendingLocalAccount()).toMatchObject({
    status: 'saved_on_device',
    reason: 'auth_pending',
  });
  expect(await loadPendingLocalAccount()).toMatchObject({
    email: 'ana@example.ph',
    lastSyncError: 'auth_pending',
  });
  mockCloud.online = true;
  const [result, joined] = await Promise.all([syncPendingLocalAccount(), syncPendingLocalAccount()]);
  expect(result).toMatchObject({ status: 'synced', businessId: localBusinessId, branchId: localBranchId });
  expect(joined).toBe(result);
  expect(mockCloud.calls).toBe(1);
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    userId: 'user of ana@example.ph',
    businessId: localBusinessId,
  });
  // Her earlier entries are hers as well.
  const sittings = await sittingsAt({ businessId: localBusinessId, branchId: localBranchId });
  expect(sittings.map(({ userId }) => userId)).toEqual(['user of ana@example.ph']);
  expect(await loadPendingLocalAccount()).toBeNull();
  expect(await syncPendingLocalAccount()).toEqual({ status: 'no_pending' });
});

test('an account that the cloud has already is signed in to', async () => {
  mockCloud.accounts.set('ana@example.ph', 'maganda1');
  await createPendingLocalAccount(account);
  expect(await syncPendingLocalAccount()).toMatchObject({ status: 'synced' });
});

test('while someone else works on the device, a waiting account touches neither them nor their place', async () => {
  mockCloud.online = false;
  await createPendingLocalAccount(account);
  await saveVerifiedKorvelSession(cashierElsewhere);
  const selected = await getSelectedBusinessBranch();
  Object.assign(mockCloud, { online: true, user: { id: 'cashier', email: 'ben@example.ph' } });
  expect(await syncPendingLocalAccount()).toMatchObject({ status: 'saved_on_device' });
  expect(mockCloud.user).toMatchObject({ id: 'cashier' });
  // The owner signs in to the cloud for a moment, while the cashier stays the one who works here.
  mockCloud.user = { id: 'ana', email: 'ana@example.ph' };
  expect(await syncPendingLocalAccount()).toMatchObject({ status: 'synced' });
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashierElsewhere);
  expect(await getSelectedBusinessBranch()).toEqual(selected);
});

test('a set-up without its password waits for an online login', async () => {
  mockCloud.online = false;
  await createPendingLocalAccount(account);
  await createPendingLocalAccount({ ...account, email: 'ben@example.ph', businessName: 'Sari ni Ben' });
  await clearPendingAccountSecret('ana@example.ph');
  mockCloud.online = true;
  const message = 'Saved setup is missing its password. Log in online once to finish sync.';
  expect(await syncPendingLocalAccount()).toEqual({ status: 'error', message });
  mockCloud.user = { id: 'ana', email: 'ana@example.ph' };
  expect(await syncPendingLocalAccount()).toMatchObject({ status: 'synced' });
});

test('an owner who comes back to a waiting workspace finds it as they left it', async () => {
  mockCloud.online = false;
  const login = ['ana@example.ph', account.password] as const;
  await expect(enterPendingLocalWorkspace(...login)).rejects.toThrow('No saved workspace setup was found.');
  const { localBusinessId: businessId } = await createPendingLocalAccount(account);
  await saveBusinessProfile({ businessId, businessName: 'Kape Ana' });
  await saveVerifiedKorvelSession(cashierElsewhere);
  await enterPendingLocalWorkspace(...login);
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    businessId,
    businessName: 'Kape Ana',
    role: 'owner',
  });
  expect((await getBusinessProfile(businessId)).businessName).toBe('Kape Ana');
});

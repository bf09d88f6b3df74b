import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { setDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import {
  clearSelectedBusinessBranch,
  getSelectedBusinessBranch,
  setSelectedBusinessBranch,
} from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { keyValueStore } from '@/platform/testing/keyValueStore';
import {
  clearKorvelSessionMemory,
  getKorvelSession,
  primeKorvelSessionMemory,
  resolveKorvelRole,
} from './korvelSession';
import { markExplicitKorvelLogout, saveVerifiedKorvelSession } from './verifiedSession';

const mockAuthSession = jest.fn();
jest.mock('./cloudAuthService', () => ({ getCurrentAuthSession: () => mockAuthSession() }));
const mockMembership = jest.fn();
jest.mock('./membership', () => ({ enterMembership: (user: object) => mockMembership(user) }));
jest.mock('@/platform/cloudProject', () => ({ isSupabaseConfigured: true }));

const owner: KorvelSession = {
  userId: 'nena',
  businessId: 'store',
  branchId: 'main',
  role: 'owner',
  businessVertical: 'retail',
  businessName: 'Aling Nena',
  branchName: 'Palengke',
};
const cashier: KorvelSession = { ...owner, userId: 'ana', role: 'cashier' };

beforeEach(async () => {
  mockAuthSession.mockReset().mockResolvedValue(null);
  await clearSelectedBusinessBranch();
  await setDeviceMode('auto');
  clearKorvelSessionMemory();
});

test('an owner works where they have moved to, under the name of that place and no other', async () => {
  await saveVerifiedKorvelSession(owner);
  await setSelectedBusinessBranch({ businessId: 'store', branchId: 'second', role: 'cashier' });
  expect(await getKorvelSession()).toEqual({
    ...owner,
    email: undefined,
    firstName: undefined,
    branchId: 'second',
    role: 'cashier',
    branchName: undefined,
  });
  expect(mockAuthSession).not.toHaveBeenCalled();
});

test('a device paired to one seat stays there, whatever was selected on it', async () => {
  await saveVerifiedKorvelSession(cashier);
  await setSelectedBusinessBranch({ businessId: 'store', branchId: 'second', role: 'owner' });
  await setDeviceMode('kitchen_display');
  expect(await getKorvelSession()).toMatchObject(cashier);
  expect(await getSelectedBusinessBranch()).toMatchObject({ branchId: 'main', role: 'cashier' });
});

test('a selection that an owner left behind gives nobody else their role', async () => {
  await saveVerifiedKorvelSession(cashier);
  await setSelectedBusinessBranch({ businessId: 'store', branchId: 'main', role: 'owner' });
  expect(await getKorvelSession()).toMatchObject({ userId: 'ana', role: 'cashier' });
});

test('an owner who watches is moved by no selection', async () => {
  await saveVerifiedKorvelSession({ ...owner, role: 'owner_monitor' });
  await setSelectedBusinessBranch({ businessId: 'cafe', branchId: 'x', role: 'owner' });
  expect(await getKorvelSession()).toMatchObject({ businessId: 'store', role: 'owner_monitor' });
});

test('a schedule supervisor is one in a clinic only', async () => {
  await saveVerifiedKorvelSession(owner);
  const context = { businessId: 'store', branchId: 'main', role: 'schedule_supervisor' as const };
  await setSelectedBusinessBranch({ ...context, businessVertical: 'clinic' });
  expect(await getKorvelSession()).toMatchObject({ role: 'schedule_supervisor' });
  await setSelectedBusinessBranch({ ...context, businessVertical: 'retail' });
  clearKorvelSessionMemory();
  expect(await getKorvelSession()).toMatchObject({ role: 'owner' });
});

test('without a saved session the cloud says who may work here, not the account itself', async () => {
  const user_metadata = { korvelRole: 'owner', businessId: 'store', branchId: 'main' };
  mockAuthSession.mockResolvedValue({ user: { id: 'ana', email: 'a@b.ph', user_metadata } });
  mockMembership.mockRejectedValueOnce(new Error('offline'));
  expect(await getKorvelSession()).toBeNull();
  clearKorvelSessionMemory();
  mockMembership.mockResolvedValueOnce(cashier);
  expect(await getKorvelSession()).toBe(cashier);
  expect(mockMembership).toHaveBeenLastCalledWith({ userId: 'ana', email: 'a@b.ph' });
});

test('an unknown role never becomes another one', () => {
  expect(resolveKorvelRole('owner@demo.ph', 'emperor')).toBeNull();
  expect(resolveKorvelRole(undefined, undefined)).toBe('owner');
});

test('the answer is remembered for a minute, a sign-out is noticed within seconds', async () => {
  jest.useFakeTimers({ now: 0, doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  try {
    await saveVerifiedKorvelSession(owner);
    const [first, second] = await Promise.all([getKorvelSession(), getKorvelSession()]);
    expect(first).toBe(second);

    const reads = jest.spyOn(keyValueStore, 'getItem');
    jest.setSystemTime(4_999);
    expect(await getKorvelSession()).toBe(first);
    expect(reads).not.toHaveBeenCalled();
    reads.mockRestore();

    await markExplicitKorvelLogout();
    jest.setSystemTime(5_001);
    expect(await getKorvelSession()).toBeNull();
  } finally {
    jest.useRealTimers();
  }
});

test('a resolution that was overtaken by a sign-in does not replace it', async () => {
  let answer = (_session: null) => {};
  mockAuthSession.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const slow = getKorvelSession();
  await new Promise(setImmediate);
  primeKorvelSessionMemory(owner);
  answer(null);
  await slow;
  expect(await getKorvelSession()).toBe(owner);
});

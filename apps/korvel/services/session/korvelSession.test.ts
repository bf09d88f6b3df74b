import { clearKorvelSessionMemory } from '@/apps/korvel/offline/session/sessionMemory';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  markExplicitKorvelLogout,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import { KORVEL_SELECTED_CONTEXT_KEY } from '@/apps/korvel/offline/workspace/selectedContextKey';
import { setDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import {
  clearSelectedBusinessBranch,
  forgetSelectedBusinessBranch,
  getSelectedBusinessBranch,
  setSelectedBusinessBranch,
} from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { keyValueStore, testKeyValueStore } from '@/platform/testing/keyValueStore';
import { getKorvelSession, resolveKorvelRole } from './korvelSession';
import { commitSelectedBusinessBranch, enterWorkplace } from './workplace';

const mockAuthSession = jest.fn();
jest.mock('@/apps/korvel/services/session/cloudSignIn/cloudAuthService', () => ({
  getCurrentAuthSession: () => mockAuthSession(),
}));
const mockMembership = jest.fn();
jest.mock('@/apps/korvel/services/session/accounts/membership', () => ({
  enterMembership: (user: object) => mockMembership(user),
}));
jest.mock('@/platform/cloud/cloudProject', () => ({ isSupabaseConfigured: true }));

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
});

test('an owner works where they have moved to, under the name of that place and no other', async () => {
  await saveVerifiedKorvelSession(owner);
  await setSelectedBusinessBranch({
    userId: 'nena',
    businessId: 'store',
    branchId: 'second',
    role: 'cashier',
  });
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
  await setSelectedBusinessBranch({ userId: 'ana', businessId: 'store', branchId: 'second', role: 'owner' });
  await setDeviceMode('kitchen_display');
  expect(await getKorvelSession()).toMatchObject(cashier);
  expect(await getSelectedBusinessBranch()).toMatchObject({ branchId: 'main', role: 'cashier' });
});

test('a selection that somebody else left behind counts for nothing', async () => {
  await saveVerifiedKorvelSession(cashier);
  await setSelectedBusinessBranch({ userId: 'nena', businessId: 'cafe', branchId: 'x', role: 'owner' });
  expect(await getKorvelSession()).toMatchObject(cashier);
});

test('whoever manages one branch and sells in another has in each tab the rights of its branch', async () => {
  const manager: KorvelSession = { ...cashier, role: 'branch_sales_manager' };
  await enterWorkplace(manager);
  const counter = {
    businessId: 'store',
    branchId: 'ninth',
    role: 'cashier',
    heldRoles: ['cashier'],
  } as const;
  await commitSelectedBusinessBranch(counter, manager);
  expect(await getKorvelSession()).toMatchObject({ branchId: 'ninth', role: 'cashier' });

  // The other tab goes on in the branch that they manage.
  const { userId, businessId, branchId, role } = manager;
  const place = { userId, businessId, branchId, role };
  testKeyValueStore.writeFromAnotherTab({ set: [[KORVEL_SELECTED_CONTEXT_KEY, JSON.stringify(place)]] });
  await saveVerifiedKorvelSession(manager);
  expect(await getKorvelSession()).toMatchObject({ branchId: 'ninth', role: 'cashier' });
  forgetSelectedBusinessBranch();
  clearKorvelSessionMemory();
  expect(await getKorvelSession()).toMatchObject({ branchId: 'main', role: 'branch_sales_manager' });
});

test('an owner who watches is moved by no selection', async () => {
  await saveVerifiedKorvelSession({ ...owner, role: 'owner_monitor' });
  await setSelectedBusinessBranch({ userId: 'nena', businessId: 'cafe', branchId: 'x', role: 'owner' });
  expect(await getKorvelSession()).toMatchObject({ businessId: 'store', role: 'owner_monitor' });
});

test('a schedule supervisor is one in a clinic only', async () => {
  await saveVerifiedKorvelSession(owner);
  const view = {
    userId: 'nena',
    businessId: 'store',
    branchId: 'main',
    role: 'schedule_supervisor',
  } as const;
  await setSelectedBusinessBranch({ ...view, businessVertical: 'clinic' });
  expect(await getKorvelSession()).toMatchObject({ role: 'schedule_supervisor' });
  await setSelectedBusinessBranch({ ...view, businessVertical: 'retail' });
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

test('whoever has a slow line is asked for once, and works as soon as the cloud has answered', async () => {
  jest.useFakeTimers({ now: 0, doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  try {
    mockAuthSession.mockResolvedValue({ user: { id: 'ana', email: 'a@b.ph' } });
    let answer = (_session: KorvelSession) => {};
    mockMembership.mockReset().mockReturnValueOnce(
      new Promise((resolve) => {
        answer = resolve;
      }),
    );
    const late = getKorvelSession();
    await new Promise(setImmediate);
    await jest.advanceTimersByTimeAsync(10_000);
    expect(await late).toBeNull();
    await jest.advanceTimersByTimeAsync(2_000);
    const again = getKorvelSession();
    await new Promise(setImmediate);
    answer(cashier);
    expect(await again).toBe(cashier);
    expect(mockMembership).toHaveBeenCalledTimes(1);
  } finally {
    jest.useRealTimers();
  }
});

test('an unknown role never becomes another one', () => {
  expect(resolveKorvelRole('owner@demo.ph', 'emperor')).toBeNull();
  expect(resolveKorvelRole(undefined, undefined)).toBe('owner');
});

test('the answer is remembered for a minute, a sign-out in another tab is noticed within seconds', async () => {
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

    testKeyValueStore.writeFromAnotherTab({ set: [['korvel.session.explicit_logout.v1', 'now']] });
    jest.setSystemTime(5_001);
    expect(await getKorvelSession()).toBeNull();
  } finally {
    jest.useRealTimers();
  }
});

test('a sign-in, a move and a sign-out are known at once, also to a question that was on its way', async () => {
  let answer = (_session: null) => {};
  mockAuthSession.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const slow = getKorvelSession();
  await new Promise(setImmediate);
  await enterWorkplace(owner);
  answer(null);
  await slow;
  expect(await getKorvelSession()).toMatchObject({ userId: 'nena', role: 'owner' });
  await commitSelectedBusinessBranch({ businessId: 'store', branchId: 'second', role: 'cashier' }, owner);
  expect(await getKorvelSession()).toMatchObject({ branchId: 'second', role: 'cashier' });
  await markExplicitKorvelLogout();
  mockAuthSession.mockResolvedValue(null);
  expect(await getKorvelSession()).toBeNull();
});

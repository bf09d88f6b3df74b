import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import { signInTill } from '@/apps/korvel/services/session/till/tillSignIn';
import { registerOwnerBusinessSnapshot } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { testAppState } from '@/platform/testing/appState';
import { watchMembership } from './membershipWatch';

const mockBen = { id: 'ben', businessId: 'store', status: 'active' } as Employee;
jest.mock('@/apps/korvel/offline/employees/employeeCache', () => ({
  loadEmployeeCache: async () => ({ employees: [mockBen] }),
}));

jest.mock('@/apps/korvel/services/session/till/tillSignIn', () => {
  const actual = jest.requireActual('@/apps/korvel/services/session/till/tillSignIn');
  return { ...actual, signInTill: jest.fn(actual.signInTill) };
});

const settle = () => new Promise((resolve) => setTimeout(resolve, 20));

test('a cashier without an account is signed out when the device learns of their suspension', async () => {
  const session: KorvelSession = { userId: 'ben', businessId: 'store', branchId: 'main', role: 'cashier' };
  await saveVerifiedKorvelSession(session);
  const onEnded = jest.fn();
  const stop = watchMembership(session, onEnded);
  testAppState.set('active');
  await settle();
  expect(await loadVerifiedKorvelSession()).toMatchObject(session);

  mockBen.status = 'suspended';
  testAppState.set('active');
  await settle();
  expect(onEnded).toHaveBeenCalledWith('suspended');
  expect(await loadVerifiedKorvelSession()).toBeNull();
  stop();
});

test('an owner without an account stays in a shop that is open every day; who only has their rights does not', async () => {
  await registerOwnerBusinessSnapshot({
    businessId: 'store',
    branchId: 'main',
    ownerUserId: 'liza',
    ownerName: 'Liza',
    ownerEmail: '',
    businessName: 'Aling Liza',
    businessType: 'retail',
    branchName: 'Main',
    country: 'PH',
    currency: 'PHP',
    timezone: 'Asia/Manila',
  });
  const started = Date.now();
  const clock = jest.spyOn(Date, 'now');
  for (const userId of ['liza', 'ben']) {
    const session: KorvelSession = { userId, businessId: 'store', branchId: 'main', role: 'owner' };
    clock.mockReturnValue(started);
    await saveVerifiedKorvelSession(session);
    for (const day of [20, 40]) {
      clock.mockReturnValue(started + day * 24 * 60 * 60 * 1000);
      const isIn = (await loadVerifiedKorvelSession()) !== null;
      expect([userId, day, isIn]).toEqual([userId, day, day === 20 || userId === 'liza']);
      const stop = watchMembership(session, jest.fn());
      await settle();
      stop();
    }
  }
  clock.mockRestore();
});

test('the customer who stands in a closed branch is served before its cashier is signed out', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate'] });
  mockBen.status = 'active';
  const session: KorvelSession = { userId: 'ben', businessId: 'store', branchId: 'main', role: 'cashier' };
  await saveVerifiedKorvelSession(session);
  jest.mocked(signInTill).mockResolvedValueOnce('closed');
  const onEnded = jest.fn();
  const servedAfter = 5 * 60_000;
  watchMembership(session, onEnded, () => new Promise((resolve) => setTimeout(resolve, servedAfter)));
  testAppState.set('active');
  await jest.advanceTimersByTimeAsync(servedAfter - 1000);
  expect(onEnded).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(2000);
  jest.useRealTimers();
  expect(onEnded).toHaveBeenCalledWith('closed');
});

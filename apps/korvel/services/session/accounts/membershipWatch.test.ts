import type { Employee } from '@/apps/korvel/offline/employees/records';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import {
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/services/session/verifiedSession';
import { testAppState } from '@/platform/testing/appState';
import { watchMembership } from './membershipWatch';

const mockBen = { id: 'ben', businessId: 'store', status: 'active' } as Employee;
jest.mock('@/apps/korvel/offline/employees/employeeCache', () => ({
  loadEmployeeCache: async () => ({ employees: [mockBen] }),
}));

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

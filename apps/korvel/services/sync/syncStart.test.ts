import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { startSync, stopSync } from './syncStart';

const mockLog: string[] = [];
let mockSignIn: (userId: string | null) => void = () => {};
let mockStored: { user: { id: string } } | null = null;

jest.mock('@/platform/cloud/storedAuthSession', () => ({ readStoredAuthSession: async () => mockStored }));

jest.mock('@/platform/cloud/supabase', () => ({
  supabase: {
    auth: {
      onAuthStateChange(listener: () => void) {
        mockSignIn = (userId) => {
          mockStored = userId ? { user: { id: userId } } : null;
          listener();
        };
        const unsubscribe = () => {
          mockSignIn = () => {};
        };
        return { data: { subscription: { unsubscribe } } };
      },
    },
  },
}));
jest.mock('./operationalSyncCoordinator', () => ({
  operationalSyncCoordinator: {
    start: (session: KorvelSession | null) => mockLog.push(`push ${session?.branchId ?? 'nothing'}`),
    subscribe: () => () => undefined,
  },
}));
jest.mock('./pullLifecycle', () => ({
  startModuleLifecycleSync({ module, branchId }: { module: string; branchId: string }) {
    mockLog.push(`pull ${module} ${branchId}`);
    return () => mockLog.push(`end ${branchId}`);
  },
}));

const [user, business, here, there] = ['1', '2', '3', '4'].map(
  (digit) => `${digit.repeat(8)}-1111-4111-8111-111111111111`,
) as [string, string, string, string];
const session: KorvelSession = { userId: user, businessId: business, branchId: here, role: 'owner' };
const workspace = { businessId: business, branchId: here, verticalId: 'cafe' };
const settle = () => new Promise((resolve) => setTimeout(resolve, 10));
const said = async () => {
  await settle();
  return mockLog.splice(0);
};

afterEach(() => {
  stopSync();
  mockLog.length = 0;
  mockStored = null;
});

test('push and pull run for whoever is signed in, where they work, once', async () => {
  startSync(session, workspace);
  expect(await said()).toEqual([`push ${here}`]);
  mockSignIn(user);
  startSync({ ...session }, { ...workspace });
  expect(await said()).toEqual([`pull cafe ${here}`]);

  startSync({ ...session, branchId: there }, { ...workspace, branchId: there });
  mockSignIn(user);
  expect(await said()).toEqual([`end ${here}`, `push ${there}`, `pull cafe ${there}`]);

  startSync(null, workspace);
  expect(await said()).toEqual([`end ${there}`, 'push nothing']);
});

test('a sign-in that ends, or belongs to somebody else, ends the pull until it is back', async () => {
  startSync(session, workspace);
  for (const userId of [user, 'somebody else', user, null, user]) mockSignIn(userId);
  expect(await said()).toEqual([`push ${here}`, `pull cafe ${here}`]);
  mockSignIn(null);
  expect(await said()).toEqual([`end ${here}`]);
});

test('an edition without datasets of its own pulls those that all share, a workspace of this device none', async () => {
  startSync(session, { ...workspace, verticalId: 'salon' });
  mockSignIn(user);
  expect(await said()).toEqual([`push ${here}`, `pull retail ${here}`]);
  startSync({ ...session, businessId: 'local-business' }, workspace);
  expect(await said()).toEqual([`end ${here}`, 'push nothing']);
});

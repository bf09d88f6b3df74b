import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  markExplicitKorvelLogout,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import { KORVEL_SELECTED_CONTEXT_KEY } from '@/apps/korvel/offline/workspace/selectedContextKey';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { setDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import {
  clearSelectedBusinessBranch,
  setSelectedBusinessBranch,
} from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { testAppState } from '@/platform/testing/appState';
import { keyValueStore, testKeyValueStore } from '@/platform/testing/keyValueStore';
import { secureStore, testSecureStore } from '@/platform/testing/secureStore';
import { createRouteAccess, type RouteAccess } from './routeAccess';

const owner: KorvelSession = { userId: 'nena', businessId: 'store', branchId: 'main', role: 'owner' };
const cashier: KorvelSession = { ...owner, userId: 'ana', role: 'cashier' };

const settle = () => new Promise((resolve) => setTimeout(resolve, 20));

let access: RouteAccess;
let stop: () => void;

/** The app opens on a path, as whoever signed in last. */
async function open(path: string, session?: KorvelSession) {
  if (session) await saveVerifiedKorvelSession(session);
  access = createRouteAccess(path);
  stop = access.start();
  await show(path);
}

const now = (path: string) => access.decisionFor(access.getSnapshot(), path);

async function show(path: string) {
  access.show(path);
  await settle();
  return now(path);
}

beforeEach(async () => {
  await clearSelectedBusinessBranch();
  await setDeviceMode('auto');
  await cashierViewModeService.exit();
});
afterEach(() => {
  stop();
  jest.restoreAllMocks();
});

test('an admitted change of route reads no store, waits for no cloud and shows no loading view', async () => {
  await open('/korvel/dashboard', owner);
  expect(now('/korvel/dashboard')).toMatchObject({ status: 'allowed', session: owner });
  const reads = [
    jest.spyOn(keyValueStore, 'getItem'),
    jest.spyOn(keyValueStore, 'multiGet'),
    jest.spyOn(secureStore, 'getItem'),
  ];
  // The first screen has work to do that comes after it: later on a busy machine.
  const readSoFar = () => reads.reduce((sum, read) => sum + read.mock.calls.length, 0);
  for (let quiet = 0, before = readSoFar(); quiet < 5; before = readSoFar()) {
    await settle();
    quiet = readSoFar() === before ? quiet + 1 : 0;
  }
  for (const read of reads) read.mockClear();
  const seen: string[] = [];
  access.subscribe(() => seen.push(access.getSnapshot().decision.status));

  const beforeCheck = now('/korvel/inventory');
  expect(beforeCheck).toMatchObject({ status: 'allowed', route: '/korvel/inventory' });
  access.show('/korvel/inventory');
  expect(now('/korvel/inventory')).toBe(beforeCheck);
  await settle();
  expect(seen).toEqual(['allowed']);
  for (const read of reads) expect(read).not.toHaveBeenCalled();
});

test.each([
  ['/korvel/pos', owner, 'allowed'],
  ['/korvel/payroll', cashier, 'blocked'],
  ['/korvel/login', owner, 'idle'],
])('%s is not drawn before it is decided', async (path, session, status) => {
  await saveVerifiedKorvelSession(session);
  access = createRouteAccess(path);
  stop = () => undefined;
  await access.decided();
  expect(access.getSnapshot().decision.status).toBe(status);
});

test.each([
  ['an owner', owner, false, 'allowed'],
  ['staff of both branches', cashier, true, 'allowed'],
  ['staff of the other one', cashier, false, 'blocked'],
] as const)(
  'another tab has moved the sign-in of %s to the next branch: this one is still theirs, or private',
  async (_, session, worksThere, status) => {
    await setSelectedBusinessBranch({ ...session, worksThere });
    await open('/korvel/transactions', { ...session, branchId: 'second' });
    expect(now('/korvel/transactions')).toMatchObject({ status, session: { branchId: 'main' } });
    expect(await show('/korvel/pos')).toMatchObject({ status });
  },
);

test('signed in once, the app opens for 29 days without a network; on day 30 it asks for a login', async () => {
  const signedInAt = Date.now();
  const today = jest.spyOn(Date, 'now').mockReturnValue(signedInAt);
  await saveVerifiedKorvelSession(cashier);
  today.mockReturnValue(signedInAt + 29 * 24 * 60 * 60 * 1000);
  await open('/korvel/pos');
  expect(now('/korvel/pos').status).toBe('allowed');
  stop();
  today.mockReturnValue(signedInAt + 30 * 24 * 60 * 60 * 1000);
  await open('/korvel/pos');
  expect(now('/korvel/pos').status).toBe('no_session');
});

test('a till that is never closed also asks for a login on day 30', async () => {
  const signedInAt = Date.now();
  await open('/korvel/pos', cashier);
  const today = jest.spyOn(Date, 'now').mockReturnValue(signedInAt + 29 * 24 * 60 * 60 * 1000);
  testAppState.set('active');
  await settle();
  expect(now('/korvel/pos').status).toBe('allowed');
  today.mockReturnValue(signedInAt + 30 * 24 * 60 * 60 * 1000 + 1000);
  testAppState.set('active');
  await settle();
  expect(now('/korvel/pos').status).toBe('no_session');
});

test.each([
  ['nobody signed in', undefined, 'auto', '/korvel/pos', { status: 'no_session' }],
  ['a public page', undefined, 'auto', '/korvel/login', { status: 'idle' }],
  [
    'no right',
    cashier,
    'auto',
    '/korvel/payroll',
    { title: 'Access not available', actionPage: 'POS', actionRoute: '/korvel/pos' },
  ],
  [
    'an owner who watches',
    { ...owner, role: 'owner_monitor' },
    'auto',
    '/korvel/dashboard',
    { title: 'Access not available' },
  ],
  [
    'a role that is switched off',
    { ...owner, role: 'super_admin' },
    'auto',
    '/korvel/pos',
    { title: 'Role disabled', actionRoute: '/korvel/login?skipRestore=1' },
  ],
  [
    'a paired device',
    cashier,
    'kitchen_display',
    '/korvel/pos',
    { title: 'Role-limited device', actionRoute: '/korvel' },
  ],
] as const)('%s', async (_what, session, mode, path, expected) => {
  await setDeviceMode(mode);
  await open(path, session as KorvelSession | undefined);
  expect(now(path)).toMatchObject({ route: path, ...expected });
});

test('a device that has just signed in hears which roles work here before it turns somebody away', async () => {
  let isTold = (): void => undefined;
  const told = new Promise<void>((resolve) => {
    isTold = resolve;
  });
  jest.spyOn(roleManagementService, 'refresh').mockReturnValue(told.then(roleManagementService.getState));
  await open('/korvel/dashboard', { ...owner, role: 'vertical_operator' });
  expect(now('/korvel/dashboard').status).toBe('loading');
  isTold();
  await settle();
  expect(now('/korvel/dashboard')).toMatchObject({ title: 'Role disabled' });
});

test('an owner who tries a view that is switched off is led back to the others', async () => {
  await saveVerifiedKorvelSession(owner);
  const { businessId, branchId } = owner;
  await setSelectedBusinessBranch({ userId: owner.userId, businessId, branchId, role: 'customer_service' });
  await open('/korvel/customers');
  expect(now('/korvel/customers')).toMatchObject({
    title: 'Role disabled',
    actionRoute: '/korvel/select-role',
  });
});

test('whoever meets a closed page in Cashier View is led to one that is open, not to a login that they have', async () => {
  await cashierViewModeService.enter();
  await open('/korvel/payroll', owner);
  expect(now('/korvel/payroll')).toMatchObject({ actionPage: 'Home', actionRoute: '/korvel/dashboard' });
});

test('a role that the owner switches off, and Cashier View, take effect on the screen that is open', async () => {
  const manager: KorvelSession = { ...owner, role: 'branch_sales_manager' };
  await open('/korvel/inventory', manager);
  expect(now('/korvel/inventory').status).toBe('allowed');
  // The owner does it in another tab.
  const value = JSON.stringify({ activeRoles: { branch_sales_manager: false } });
  testKeyValueStore.writeFromAnotherTab({ set: [['korvel.roleManagement.settings.v1', value]] });
  await settle();
  expect(now('/korvel/inventory')).toMatchObject({ status: 'blocked', title: 'Role disabled' });
  stop();

  await open('/korvel/payroll', owner);
  expect(now('/korvel/payroll').status).toBe('allowed');
  await cashierViewModeService.enter();
  await settle();
  expect(now('/korvel/payroll')).toMatchObject({ status: 'blocked', title: 'Access not available' });
  await cashierViewModeService.exit();
  await settle();
  expect(now('/korvel/payroll').status).toBe('allowed');
});

test('a check that fails leaves the dashboard open, asks to try again elsewhere, and then succeeds', async () => {
  await open('/korvel/login', cashier);
  const failing = jest.spyOn(cashierViewModeService, 'load').mockRejectedValue(new Error('locked'));
  expect(await show('/korvel/pos')).toMatchObject({ status: 'blocked', recovery: 'retry' });
  await show('/korvel/login');
  expect(await show('/korvel/dashboard')).toMatchObject({ status: 'allowed' });
  failing.mockRestore();
  access.refresh();
  expect(await show('/korvel/pos')).toMatchObject({ status: 'allowed' });
});

test('a slow check of a screen that was left decides nothing about the next one', async () => {
  let answer = () => {};
  jest.spyOn(roleManagementService, 'getState').mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        answer = () => resolve({ overrides: [], activeRoles: {} as never, auditRecords: [] });
      }),
  );
  await open('/korvel/payroll', cashier);
  expect(now('/korvel/payroll').status).toBe('loading');
  expect(await show('/korvel/pos')).toMatchObject({ status: 'allowed' });
  answer();
  await settle();
  expect(now('/korvel/pos').status).toBe('allowed');
});

test('a sign-out forgets everything that was known', async () => {
  await open('/korvel/pos', cashier);
  await markExplicitKorvelLogout();
  await show('/korvel/login');
  expect(access.getSnapshot().memory).toEqual({});
  expect(await show('/korvel/pos')).toEqual({ status: 'no_session', route: '/korvel/pos' });
});

test('a sign-out in another tab ends this one; a sign-in there leaves it alone', async () => {
  await open('/korvel/pos', cashier);
  const flag = 'korvel.session.explicit_logout.v1';
  const before = access.getSnapshot();
  testKeyValueStore.writeFromAnotherTab({ remove: [flag] });
  await settle();
  expect(access.getSnapshot()).toBe(before);
  testKeyValueStore.writeFromAnotherTab({ set: [[flag, 'now']] });
  await settle();
  expect(now('/korvel/pos').status).toBe('no_session');
});

test('somebody else who signs in in another tab takes over this one, where and as what they work', async () => {
  testSecureStore.setAvailable(false);
  await setSelectedBusinessBranch(owner);
  await open('/korvel/payroll', owner);
  expect(now('/korvel/payroll').status).toBe('allowed');

  const record = 'korvel.session.verified.v1';
  const saved = JSON.parse(testKeyValueStore.contents()[record] ?? '');
  const place = { businessId: 'store', branchId: 'second', role: 'cashier' };
  const write = (user: object) =>
    testKeyValueStore.writeFromAnotherTab({
      set: [
        [record, JSON.stringify({ ...saved, ...user })],
        [KORVEL_SELECTED_CONTEXT_KEY, JSON.stringify(place)],
      ],
    });
  const before = access.getSnapshot();
  write({ expiresAt: '2999-01-01' });
  await settle();
  expect(access.getSnapshot()).toBe(before);
  write({ userId: 'ana', ...place });
  await settle();
  expect(now('/korvel/payroll')).toMatchObject({
    title: 'Access not available',
    session: { userId: 'ana', ...place },
  });
});

import type { DeviceMode } from '@/apps/korvel/offline/workspace/types';
import type { ModuleSyncRequest, ModuleSyncScope } from '@/apps/korvel/services/cloud/pullTypes';
import { testAppState } from '@/platform/testing/appState';
import { startModuleLifecycleSync } from './pullLifecycle';

type HeadsListener = (change: { new: object }) => void;
type StatusListener = (status: string) => void;

let mockMode: DeviceMode = 'auto';
let mockFlags: string[] = [];
let mockUserId = 'u';
let mockOnline: (online: boolean) => void = () => {};
const mockRequests: Array<[reason: string, delayMs: number]> = [];
const mockHeads = { change: (_row: object) => {}, status: (_status: string) => {} };

jest.mock('@/platform/cloud/supabase', () => {
  const channel = {
    on(_kind: string, { table }: { table: string }, listener: HeadsListener) {
      if (table === 'business_module_sync_heads') mockHeads.change = (row) => listener({ new: row });
      return channel;
    },
    subscribe(listener: StatusListener) {
      mockHeads.status = listener;
      return channel;
    },
  };
  return {
    supabase: {
      channel: () => channel,
      removeChannel: async () => {},
      auth: {
        getSession: async () => ({ data: { session: { user: { id: mockUserId } } } }),
        onAuthStateChange: () => ({ data: { subscription: { unsubscribe() {} } } }),
      },
    },
  };
});
jest.mock('@/apps/korvel/services/workspace/deviceMode', () => ({
  getDeviceModeSync: () => mockMode,
  isSeatDeviceMode: (mode: DeviceMode) => mode !== 'auto',
}));
jest.mock('@/apps/korvel/services/cloud/connectivity', () => ({
  onConnectivityChange: (listener: typeof mockOnline) => {
    mockOnline = listener;
    return () => {
      mockOnline = () => {};
    };
  },
}));
jest.mock('@/apps/korvel/services/cloud/pullEngine', () => ({
  attendModuleScope: () => () => {},
  scheduleModuleSync: ({ reason }: ModuleSyncRequest, delayMs: number) =>
    mockRequests.push([reason, delayMs]),
}));
jest.mock('@/apps/korvel/services/cloud/syncModules', () => ({
  ...jest.requireActual('@/apps/korvel/services/cloud/syncModules'),
  refreshModuleDatasetSyncFlags: async () => mockFlags,
}));
jest.mock('@/apps/korvel/services/cloud/syncTelemetry', () => ({
  recordModuleSyncTelemetry: async () => {},
}));

const retail: ModuleSyncScope = {
  module: 'retail',
  businessId: '11111111-1111-4111-8111-111111111111',
  branchId: '22222222-2222-4222-8222-222222222222',
  userId: 'u',
};
const settle = () => jest.advanceTimersByTimeAsync(0);
let stop = () => {};
const start = (scope = retail) => {
  stop = startModuleLifecycleSync(scope);
};

beforeEach(() => {
  jest.useFakeTimers();
  mockMode = 'auto';
  mockUserId = 'u';
  mockFlags = ['catalog'];
  mockRequests.length = 0;
});
afterEach(() => {
  stop();
  jest.useRealTimers();
});

test.each([
  ['retail', 'shared', `business:${retail.businessId}`, 75],
  ['retail', 'retail', `branch:${retail.branchId}`, 75],
  ['cafe', 'cafe', `branch:${retail.branchId}`, 20],
  ['retail', 'cafe', `branch:${retail.branchId}`, null],
  ['retail', 'shared', 'branch:another', null],
] as const)('%s: a change of %s in %s is pulled after %s ms', (module, module_key, scope_key, delayMs) => {
  start({ ...retail, module });
  mockHeads.change({ module_key, scope_key });
  expect(mockRequests).toEqual(delayMs === null ? [] : [['realtime', delayMs]]);
});

test('what changed before the line was there, or while it was lost, is pulled once it is', () => {
  start();
  mockHeads.status('SUBSCRIBED');
  expect(mockRequests).toEqual([['realtime', 0]]);
  for (const status of ['CLOSED', 'SUBSCRIBED']) mockHeads.status(status);
  expect(mockRequests).toEqual([
    ['realtime', 0],
    ['realtime', 0],
  ]);
});

test('a connection and a return to the app pull', async () => {
  start();
  mockOnline(true);
  testAppState.set('active');
  await settle();
  expect(mockRequests).toEqual([
    ['connectivity', 50],
    ['foreground', 50],
  ]);
});

test('every five minutes or so a visible app makes sure that it missed nothing', async () => {
  start();
  await jest.advanceTimersByTimeAsync(330_000);
  expect(mockRequests).toEqual([['visible_safety_check', 50]]);
  testAppState.set('background');
  await jest.advanceTimersByTimeAsync(330_000);
  expect(mockRequests).toHaveLength(1);
});

test('a device in a fixed role pulls only for its own user, and only what the cloud has enabled', async () => {
  mockMode = 'kitchen_display';
  mockUserId = 'somebody else';
  start();
  await settle();
  mockUserId = 'u';
  mockFlags = [];
  mockOnline(true);
  await settle();
  expect(mockRequests).toEqual([]);
  mockFlags = ['operations'];
  mockOnline(true);
  await settle();
  expect(mockRequests).toEqual([['login_restore', 0]]);
});

test('after the end nothing is pulled any more', async () => {
  start();
  stop();
  testAppState.set('active');
  mockOnline(true);
  await jest.advanceTimersByTimeAsync(400_000);
  expect(mockRequests).toEqual([]);
});

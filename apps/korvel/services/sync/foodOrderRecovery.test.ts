/*
 * Runs the order recovery against a made-up cloud and checks which pushes and pulls it asks for,
 * and when. Starting the recovery stores its listeners in mockCloud, so a test plays the cloud by
 * calling change or status, moves the fake clock on and reads the calls back from mockWork. The
 * jest.mock calls are hoisted above this import, which is why their factories touch the mock
 * variables only inside functions that run later.
 */
import { startFoodOrderRealtimeRecovery } from './foodOrderRecovery';

let mockUserId = 'u';
let mockFailure: Error | null = null;
const mockWork: string[] = [];
const mockCloud = {
  change: (_row: object) => {},
  status: (_status: string) => {},
  removed: false,
};
type Listener = (change: { new: object }) => void;
jest.mock('@/platform/supabase', () => {
  const channel = {
    on(_kind: string, _filter: object, listener: Listener) {
      mockCloud.change = (row) => listener({ new: row });
      return channel;
    },
    subscribe(listener: typeof mockCloud.status) {
      mockCloud.status = listener;
      return channel;
    },
  };
  return {
    supabase: {
      channel: () => channel,
      removeChannel: async () => {
        mockCloud.removed = true;
      },
      auth: {
        getSession: async () => ({ data: { session: { user: { id: mockUserId } } }, error: null }),
        onAuthStateChange: () => ({ data: { subscription: { unsubscribe() {} } } }),
      },
    },
  };
});
jest.mock('@/apps/korvel/services/pos/verticalPosService', () => {
  // Notes the work before it throws, so an attempt that fails still shows up in mockWork.
  const did = async (work: string) => {
    mockWork.push(work);
    if (mockFailure) throw mockFailure;
  };
  return {
    verticalPosService: {
      syncPending: () => did('push'),
      pullVerticalProjectionChanges: () => did('pull all'),
      pullFoodServiceUpdates: (_b: string, _r: string, _s: unknown, changes: unknown[]) =>
        did(`pull ${changes.length}`),
    },
  };
});
/**
 * While this is empty, a full pass takes the 'pull all' branch; with food_service in it,
 * synchronizeModuleScope is called instead.
 */
let mockDatasets: string[] = [];
jest.mock('./syncModules', () => ({ enabledSyncDatasets: async () => mockDatasets }));
jest.mock('./moduleSyncEngine', () => ({
  synchronizeModuleScope: async ({ datasets }: { datasets: string[] }) =>
    void mockWork.push(`pull missed ${datasets}`),
}));
jest.mock('./connectivity', () => ({ onConnectivityChange: () => () => {} }));

const order = (id: number, row = {}) => ({
  id,
  branch_local_id: 'r',
  entity_type: 'operational_order',
  ...row,
});
let stop = () => {};

beforeEach(() => {
  jest.useFakeTimers();
  mockUserId = 'u';
  mockFailure = null;
  mockDatasets = [];
  // Emptied in place, because the mocks hold on to this one array.
  mockWork.length = 0;
  stop = startFoodOrderRealtimeRecovery({ module: 'cafe', businessId: 'b', branchId: 'r', userId: 'u' });
});
afterEach(() => {
  stop();
  jest.useRealTimers();
});

test('a burst of orders is pulled 20 ms later, a hundred at a time; other rows are none of ours', async () => {
  // The first drain, at 20 ms, takes ids 1 to 100; the 50 left over make it schedule another 20 ms
  // later, well within the 79 ms that pass here.
  for (let id = 1; id <= 150; id += 1) mockCloud.change(order(id));
  mockCloud.change(order(200, { branch_local_id: 'another' }));
  mockCloud.change(order(201, { entity_type: 'menu_item' }));
  await jest.advanceTimersByTimeAsync(19);
  expect(mockWork).toEqual([]);
  await jest.advanceTimersByTimeAsync(60);
  expect(mockWork).toEqual(['pull 100', 'pull 50']);
});

test('after a gap everything is pushed and pulled, and again after a failure', async () => {
  mockFailure = new Error('The line is bad.');
  mockCloud.status('SUBSCRIBED');
  // The failed push starts no retry of its own, however long it waits. The single order that
  // follows then sets off a full pass instead of 'pull 1'.
  await jest.advanceTimersByTimeAsync(1000);
  mockFailure = null;
  mockCloud.change(order(1));
  await jest.advanceTimersByTimeAsync(20);
  expect(mockWork).toEqual(['push', 'push', 'pull all']);
});

test('a device that knows how far it got pulls only what it missed', async () => {
  mockDatasets = ['catalog', 'food_service'];
  mockCloud.status('SUBSCRIBED');
  await jest.advanceTimersByTimeAsync(100);
  expect(mockWork).toEqual(['push', 'pull missed food_service']);
});

test('nothing is pulled for somebody else, nor after the end', async () => {
  mockUserId = 'somebody else';
  mockCloud.change(order(1));
  await jest.advanceTimersByTimeAsync(100);
  stop();
  mockUserId = 'u';
  mockCloud.status('SUBSCRIBED');
  await jest.advanceTimersByTimeAsync(100);
  expect(mockWork).toEqual([]);
  expect(mockCloud.removed).toBe(true);
});

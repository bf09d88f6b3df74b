import type { NetworkReport } from '@/platform/cloud/network';

const mockRead = jest.fn<Promise<NetworkReport>, []>();
let mockReport: (facts: NetworkReport) => void = () => {};
jest.mock('@/platform/cloud/network', () => ({
  networkState: {
    read: () => mockRead(),
    subscribe: (listener: typeof mockReport) => {
      mockReport = listener;
      return () => {};
    },
  },
}));

type Connectivity = typeof import('./connectivity');
let connectivity: Connectivity;

beforeEach(() => {
  jest.resetModules();
  mockRead.mockReset().mockResolvedValue({ isConnected: true, isInternetReachable: null });
  connectivity = require('./connectivity');
});

test.each([
  [true, null, true],
  [null, null, true],
  [false, true, false],
  [true, false, false],
])('connected %s, reachable %s: online %s', (isConnected, isInternetReachable, online) => {
  expect(connectivity.peekDeviceOnline()).toBeNull();
  mockReport({ isConnected, isInternetReachable });
  expect(connectivity.peekDeviceOnline()).toBe(online);
});

test('callers who ask at the same time share one question, forced or not', async () => {
  const answers = [connectivity.isDeviceOnline(), connectivity.isDeviceOnline({ force: true })];
  expect(await Promise.all(answers)).toEqual([true, true]);
  expect(mockRead).toHaveBeenCalledTimes(1);
});

test('a question that fails counts as online and teaches nothing', async () => {
  mockRead.mockRejectedValue(new Error('no answer'));
  const heard: boolean[] = [];
  connectivity.onConnectivityChange((online) => heard.push(online));
  expect(await connectivity.isDeviceOnline()).toBe(true);
  expect(connectivity.peekDeviceOnline()).toBeNull();
  expect(heard).toEqual([]);
  mockReport({ isConnected: false, isInternetReachable: null });
  expect(heard).toEqual([false]);
});

test('listeners hear a known state at once, then only changes, whatever another listener does', () => {
  mockReport({ isConnected: true, isInternetReachable: true });
  connectivity.peekDeviceOnline();
  mockReport({ isConnected: true, isInternetReachable: true });
  const heard: boolean[] = [];
  connectivity.onConnectivityChange(() => {
    throw new Error('broken');
  });
  const stop = connectivity.onConnectivityChange((online) => heard.push(online));
  mockReport({ isConnected: true, isInternetReachable: null });
  mockReport({ isConnected: false, isInternetReachable: null });
  stop();
  mockReport({ isConnected: true, isInternetReachable: null });
  expect(heard).toEqual([true, false]);
});

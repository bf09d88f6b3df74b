/*
 * Mounts the runtime with a faked measurement of the device and counts how often it gives back
 * storage or empties a registered cache. The release itself is mocked, and the app's state is
 * moved by hand to play a leave and a return.
 */
import { act, render } from '@testing-library/react-native';
import { releaseRebuildableStorage } from '@/apps/korvel/offline/store/storagePressure';
import { performanceCacheRegistry } from '@/apps/korvel/services/shell/performanceCacheRegistry';
import { testAppState } from '@/platform/testing/appState';
import { devicePerformanceService } from '@/ui/runtime/devicePerformance';
import { LowEndDeviceRuntime } from './LowEndDeviceRuntime';

jest.mock('@/apps/korvel/offline/store/storagePressure');
const release = jest.mocked(releaseRebuildableStorage);
const gibibyte = 1024 ** 3;

/**
 * Only the two fields that the runtime reads are replaced; the rest comes from the service's own
 * snapshot.
 */
function measure(source: 'android' | 'fallback', freeStorageBytes: number | null) {
  jest
    .spyOn(devicePerformanceService, 'refresh')
    .mockResolvedValue({ ...devicePerformanceService.getSnapshot(), source, freeStorageBytes });
}

beforeEach(() => {
  release.mockReset();
});
afterEach(() => {
  jest.restoreAllMocks();
});

// The limit is strict: one byte below 1 GiB releases, exactly 1 GiB does not. An unknown amount
// releases nothing, nor does a fallback measurement of a single byte.
test.each([
  ['android', gibibyte - 1, 1],
  ['android', gibibyte, 0],
  ['android', null, 0],
  ['fallback', 1, 0],
] as const)('%s with %s bytes free gives back rebuildable storage %d times', async (source, free, times) => {
  measure(source, free);
  render(<LowEndDeviceRuntime />);
  await act(async () => {});
  expect(release).toHaveBeenCalledTimes(times);
});

test('every return measures again, and every leave empties the caches in memory', async () => {
  measure('android', 1);
  const emptied = jest.fn();
  const forget = performanceCacheRegistry.register('snapshots', emptied);
  render(<LowEndDeviceRuntime />);
  await act(async () => {});
  // Mounting has released once already, so this failure meets the release on return. It still
  // counts as the second call.
  release.mockRejectedValueOnce(new Error('The store is closed.'));
  await act(async () => testAppState.set('background'));
  await act(async () => testAppState.set('active'));
  forget();
  expect(emptied).toHaveBeenCalledTimes(1);
  expect(release).toHaveBeenCalledTimes(2);
});

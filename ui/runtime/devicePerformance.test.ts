import { nativeModules } from '@/platform/device/nativeModules';
import { devicePerformanceService } from './devicePerformance';

async function measure(native: Record<string, unknown>) {
  nativeModules.devicePerformance = { getProfile: async () => native };
  return devicePerformanceService.refresh();
}

const gib = 1024 ** 3;

test.each([
  ['3 GiB exactly', { totalMemoryBytes: 3 * gib }, 'smooth'],
  ['numbers sent as text', { totalMemoryBytes: String(2 * gib) }, 'smooth'],
  ['no total', { totalMemoryBytes: 0 }, 'balanced'],
  ['plenty, but low now', { totalMemoryBytes: 8 * gib, systemLowMemory: true }, 'smooth'],
  ['a flag that is not true itself', { totalMemoryBytes: 8 * gib, isLowRamDevice: 1 }, 'balanced'],
])('a device with %s', async (_, native, tier) => {
  expect(await measure(native)).toMatchObject({ tier, source: 'android' });
});

test('amounts that make no sense are unknown', async () => {
  expect(
    await measure({ availableMemoryBytes: -1, freeStorageBytes: 'much', memoryClassMb: Number.NaN }),
  ).toMatchObject({ availableMemoryBytes: null, freeStorageBytes: null, memoryClassMb: null });
});

test('a fresh profile reaches every subscriber, past one that fails; a failed one changes nothing', async () => {
  const heard = jest.fn();
  const stop = [
    devicePerformanceService.subscribe(() => {
      throw new Error('broken screen');
    }),
    devicePerformanceService.subscribe(heard),
  ];
  const fresh = await measure({ totalMemoryBytes: gib });
  expect(heard).toHaveBeenLastCalledWith(fresh);
  nativeModules.devicePerformance = { getProfile: () => Promise.reject(new Error('no answer')) };
  expect(await devicePerformanceService.refresh()).toBe(fresh);
  expect(heard).toHaveBeenCalledTimes(2);
  for (const end of stop) end();
});

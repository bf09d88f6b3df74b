import { openBroadcastChannel } from '@/platform/storage/broadcast';
import { cacheAsideService as bus, type CacheAsideChange } from './cacheAsideService';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a burst is one change; each screen hears only of what it follows', () => {
  const heard: CacheAsideChange[] = [];
  const cashbox = jest.fn();
  const stops = [
    bus.subscribe(['cashbox'], cashbox),
    bus.subscribe([], cashbox),
    bus.subscribe(['inventory'], () => {
      throw new Error('a screen that fails');
    }),
    bus.subscribe(['products', 'reports'], (change) => heard.push(change)),
  ];
  jest.spyOn(console, 'error').mockImplementation();
  const before = bus.currentVersion();
  bus.publish(['inventory']);
  jest.advanceTimersByTime(10);
  bus.publish(['products', 'inventory']);
  jest.advanceTimersByTime(22);
  bus.publish([]);
  jest.advanceTimersByTime(32);
  expect(heard.map(({ domains, version }) => [domains, version - before])).toEqual([
    [['inventory', 'products'], 1],
  ]);
  expect(bus.currentVersion() - before).toBe(2);
  expect(cashbox).not.toHaveBeenCalled();
  for (const stop of [...stops, ...stops]) stop();
  bus.publish(['products']);
  jest.advanceTimersByTime(32);
  expect(heard).toHaveLength(1);
});

test('what changes without a pause is told at once, then after each rest, and with whatever else is told', () => {
  const heard: number[] = [];
  const start = Date.now() + 10_000;
  jest.setSystemTime(start);
  const stop = bus.subscribe(['inventory'], () => heard.push(Date.now() - start));
  for (let time = 0; time < 2000; time += 100) {
    bus.publish(['inventory'], 1000);
    if (time === 1500) bus.publish(['cashbox']);
    jest.advanceTimersByTime(100);
  }
  jest.advanceTimersByTime(1000);
  expect(heard).toEqual([32, 1032, 1532, 2532]);
  stop();
});

test('another tab’s change is heard at once, and an old one does not turn the counter back', async () => {
  const heard = jest.fn();
  const stop = bus.subscribe(['sales_summary'], heard);
  const otherTab = openBroadcastChannel<Partial<CacheAsideChange>>('business-module-cache-aside-v1');
  const version = bus.currentVersion();
  otherTab?.post({ domains: [], version: version + 50 });
  otherTab?.post({ domains: ['sales_summary'], version: version + 9, changedAt: '' });
  otherTab?.post({ domains: ['sales_summary'], version: version + 7, changedAt: '' });
  await jest.advanceTimersByTimeAsync(0);
  expect(heard).toHaveBeenCalledTimes(2);
  expect(bus.currentVersion()).toBe(version + 9);
  stop();
});

import { keyValueStore } from '@/platform/storage/keyValueStore';

type Clock = typeof import('./changeClock');

/** The app started anew on the same device. */
function start(): Clock['nextChangeTime'] {
  let clock: Clock | undefined;
  jest.isolateModules(() => {
    jest.doMock('@/platform/storage/keyValueStore', () => ({ keyValueStore }));
    clock = require('./changeClock');
  });
  if (!clock) throw new Error('The clock did not start.');
  return clock.nextChangeTime;
}

beforeEach(() => jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') }));
afterEach(() => jest.useRealTimers());

test('after a restart with the clock set back, changes still come after all from before it', async () => {
  const before = start();
  await before();
  jest.setSystemTime(new Date('2026-03-02T08:00:50Z'));
  const last = await before();
  jest.setSystemTime(new Date('2026-03-01T08:00:00Z'));
  const next = await start()();
  expect(Date.parse(next)).toBeGreaterThan(Date.parse(last));
});

test('two tabs that take turns on such a device neither fall back nor drive the time ahead', async () => {
  await start()();
  jest.setSystemTime(new Date('2026-03-01T08:00:00Z'));
  const tabs = [start(), start()];
  const times: number[][] = [[], []];
  for (let turn = 0; turn < 50; turn += 1) {
    times[turn % 2]?.push(Date.parse((await tabs[turn % 2]?.()) ?? ''));
    jest.advanceTimersByTime(10_000);
  }
  for (const ofTab of times) {
    expect(ofTab).toEqual([...new Set(ofTab)].sort((a, b) => a - b));
    expect(ofTab.at(-1)).toBeLessThan(Date.parse('2026-03-02T08:05:00Z'));
  }
});

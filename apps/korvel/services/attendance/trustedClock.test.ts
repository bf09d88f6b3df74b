const mockTell = jest.fn();
jest.mock('@/platform/cloud/openCloud', () => ({ openCloud: async () => ({ rpc: mockTell }) }));

const HOUR = 3_600_000;
const nine = Date.parse('2026-03-02T01:00:00Z');

/** The app as it starts, on a device where this is stored. */
function openApp(stored: Record<string, string> = {}) {
  const load = () => {
    const { testKeyValueStore }: typeof import('@/platform/testing/keyValueStore') =
      require('@/platform/storage/keyValueStore');
    testKeyValueStore.writeFromAnotherTab({ set: Object.entries(stored) });
    return {
      ...(require('./trustedClock') as typeof import('./trustedClock')),
      ...(require('@/apps/korvel/offline/store/believedClock') as typeof import('@/apps/korvel/offline/store/believedClock')),
      ...(require('@/apps/korvel/offline/store/changeClock') as typeof import('@/apps/korvel/offline/store/changeClock')),
      contents: testKeyValueStore.contents,
    };
  };
  let app: ReturnType<typeof load> | undefined;
  jest.isolateModules(() => {
    app = load();
  });
  if (!app) throw new Error('The app did not start.');
  return app;
}

beforeEach(() => {
  jest.useFakeTimers({ now: nine });
  mockTell.mockReset().mockRejectedValue(new Error('Network request failed'));
});
afterEach(() => jest.useRealTimers());

test('a clock that is set back by an hour while the app is open changes no hours, and is told of', async () => {
  const { businessTime } = openApp();
  jest.advanceTimersByTime(HOUR / 6);
  expect(await businessTime()).toEqual({ now: nine + HOUR / 6, isDoubtful: false });
  jest.setSystemTime(nine - HOUR);
  jest.advanceTimersByTime(HOUR / 6);
  expect(await businessTime()).toEqual({ now: nine + HOUR / 3, isDoubtful: true });
});

test('one that was set back while the app was closed is behind the last sale', async () => {
  const { nextChangeTime, contents } = openApp();
  await nextChangeTime();
  jest.setSystemTime(nine - HOUR);
  const { now, isDoubtful } = await openApp(contents()).businessTime();
  expect([now >= nine, isDoubtful]).toEqual([true, true]);
});

test("the cloud's time holds against any clock of the device", async () => {
  mockTell.mockImplementation(async () => ({ data: new Date(nine).toISOString() }));
  jest.setSystemTime(nine - HOUR);
  expect(await openApp().businessTime({ isForPay: true })).toEqual({ now: nine, isDoubtful: false });
});

const DAY = 24 * HOUR;

test.each([
  ['the next morning', DAY, 'right'],
  ['after a long weekend', 4 * DAY, 'right'],
  ['a day behind', -DAY, 'doubtful'],
  ['100 days behind', -100 * DAY, 'doubtful'],
  ['a month ahead', 40 * DAY, 'doubtful'],
  ['with a battery that was empty', -2200 * DAY, 'doubtful'],
])('without a network, a device that opens %s says of its clock what is known', async (_, offset, is) => {
  const before = openApp();
  expect(await before.clockStanding()).toEqual({ is: 'right' });
  jest.setSystemTime(nine + offset);
  const app = openApp(before.contents());
  // A sale by such a clock makes it no better.
  await app.nextChangeTime();
  expect(await app.clockStanding()).toEqual({ is });
  expect(await openApp(app.contents()).clockStanding()).toEqual({ is });
});

test('whoever says that the date is right is believed, and the cloud is as well', async () => {
  const before = openApp();
  await before.clockStanding();
  jest.setSystemTime(nine + 40 * DAY);
  const app = openApp(before.contents());
  await app.sayOfClock(true);
  expect(await app.clockStanding()).toEqual({ is: 'right' });
  // The date was a month ahead after all.
  jest.setSystemTime(nine + DAY);
  expect(await app.clockStanding()).toEqual({ is: 'doubtful' });
  mockTell.mockImplementation(async () => ({ data: new Date(nine + DAY).toISOString() }));
  expect(await openApp(app.contents()).clockStanding()).toEqual({ is: 'right' });
});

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

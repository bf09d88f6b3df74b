type Perf = typeof import('./perf');

function loadPerf(perfLog: boolean): Perf {
  let perf: Perf | undefined;
  jest.isolateModules(() => {
    jest.doMock('@/platform/cloud/buildSettings', () => ({ buildSettings: { perfLog } }));
    perf = require('./perf');
  });
  if (!perf) throw new Error('not loaded');
  return perf;
}

let log: jest.SpyInstance;
beforeEach(() => {
  log = jest.spyOn(console, 'info').mockImplementation();
});
afterEach(() => log.mockRestore());

test('a build without the marks writes nothing and measures nothing', async () => {
  const { markPerf, startPerf, measurePerf } = loadPerf(false);
  markPerf('a:b');
  expect(startPerf('a:b')({ ok: true })).toBe(0);
  expect(await measurePerf('a:b', async () => 7)).toBe(7);
  expect(log).not.toHaveBeenCalled();
});

test('a failing operation is marked and fails as it did', async () => {
  const { markPerf, measurePerf } = loadPerf(true);
  markPerf('launch', { route: undefined });
  const failure = new TypeError('no network');
  await expect(measurePerf('sync', () => Promise.reject(failure), { branch: 'b', ok: 'later' })).rejects.toBe(
    failure,
  );
  expect(log.mock.calls).toEqual([
    ['[KorvelPerf]', 'launch'],
    ['[KorvelPerf]', 'sync:start', { branch: 'b', ok: 'later' }],
    [
      '[KorvelPerf]',
      'sync:end',
      { branch: 'b', ok: false, error: 'TypeError', durationMs: expect.any(Number) },
    ],
  ]);
});

import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { OperationalOutbox, OutboxUpload } from '@/apps/korvel/services/cloud/syncRegistry';

const mockMatches = jest.fn<Promise<boolean>, []>();
const mockAuthSession = jest.fn<Promise<unknown>, []>();
const mockReconcile = jest.fn<Promise<void>, []>();
jest.mock('@/apps/korvel/services/cloud/cloudSession', () => ({
  isCloudKorvelSession: (session: KorvelSession | null) =>
    Boolean(session && session.branchId !== 'main-branch'),
  hasMatchingSupabaseKorvelSession: () => mockMatches(),
}));
jest.mock('./resetEpoch', () => ({
  reconcileResetEpoch: () => mockReconcile(),
  forgetResetChecks: () => undefined,
}));
jest.mock('./featureMonitoringSnapshotService', () => ({
  featureMonitoringSnapshotService: { start: jest.fn(), requestPublish: jest.fn() },
}));
jest.mock('@/apps/korvel/services/session/cloudSignIn/cloudAuthService', () => ({
  getCurrentAuthSession: () => mockAuthSession(),
}));

const session: KorvelSession = { userId: 'u', businessId: 'b', branchId: 'r', role: 'cashier' };

/** A queue of records, of which the cloud takes `batch` a pass. Refused ones stay. */
function fakeOutbox(name: string, order: number, waiting: number, { batch = 1000, refused = 0 } = {}) {
  const outbox: OperationalOutbox & { waiting: number } = {
    name,
    order,
    waiting,
    health: async () => ({ pendingCount: outbox.waiting }),
    async upload(): Promise<OutboxUpload> {
      log.push(name);
      const synced = Math.max(0, Math.min(batch, outbox.waiting - refused));
      outbox.waiting -= synced;
      return { synced, failed: Math.min(refused, outbox.waiting) };
    },
  };
  return outbox;
}

let log: string[] = [];

function load(...outboxes: OperationalOutbox[]) {
  jest.resetModules();
  const registry: typeof import('@/apps/korvel/services/cloud/syncRegistry') = require('@/apps/korvel/services/cloud/syncRegistry');
  for (const outbox of outboxes) registry.registerOperationalOutbox(outbox);
  const { operationalSyncCoordinator }: typeof import('./operationalSyncCoordinator') =
    require('./operationalSyncCoordinator');
  const {
    requestOperationalSync,
  }: typeof import('@/apps/korvel/services/cloud/uploadSignal') = require('@/apps/korvel/services/cloud/uploadSignal');
  const { testNetwork }: typeof import('@/platform/testing/network') = require('@/platform/cloud/network');
  return { coordinator: operationalSyncCoordinator, requestOperationalSync, testNetwork };
}

const settle = () => jest.advanceTimersByTimeAsync(0);

beforeEach(() => {
  jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') });
  jest.spyOn(Math, 'random').mockReturnValue(0);
  log = [];
  mockMatches.mockReset().mockResolvedValue(true);
  mockAuthSession.mockReset().mockResolvedValue({ user: { id: 'u' } });
  mockReconcile.mockReset().mockResolvedValue(undefined);
});

afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('a pass uploads the outboxes in their order and tells how it went', async () => {
  const { coordinator } = load(
    fakeOutbox('stock', 50, 1),
    fakeOutbox('sales', 20, 2),
    fakeOutbox('vertical', 10, 3),
  );
  coordinator.start(session);
  await settle();
  expect(log.slice(0, 3)).toEqual(['vertical', 'sales', 'stock']);
  expect(coordinator.getState()).toMatchObject({ running: false, pending: 0, lastError: undefined });
  expect(coordinator.getState().lastSuccessAt).toBe('2026-03-02T08:00:00.000Z');
});

test('requests during a pass become one more pass, in the name of the last', async () => {
  const sales = fakeOutbox('sales', 20, 1);
  const { coordinator, requestOperationalSync } = load(sales);
  coordinator.start(session);
  await settle();
  log = [];
  let finish = () => {};
  const upload = sales.upload;
  sales.upload = async (...input) => {
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    return upload(...input);
  };
  requestOperationalSync('sale');
  await settle();
  for (const reason of ['void', 'refund', 'remittance']) requestOperationalSync(reason);
  await settle();
  sales.upload = upload;
  finish();
  await settle();
  expect(log).toHaveLength(2);
  expect(coordinator.getState().lastReason).toBe('remittance');
});

test('a record that the cloud keeps refusing slows no backlog down, then backs off, and is told', async () => {
  const vertical = fakeOutbox('vertical', 10, 1, { refused: 1 });
  const sales = fakeOutbox('sales', 20, 100, { batch: 25 });
  const { coordinator } = load(vertical, sales);
  coordinator.start(session);
  await jest.advanceTimersByTimeAsync(700);
  expect(sales.waiting).toBe(0);
  expect(coordinator.getState()).toMatchObject({ pending: 1, lastError: '1 record will retry' });
  log = [];
  await jest.advanceTimersByTimeAsync(10_000);
  expect(log.filter((name) => name === 'vertical').length).toBeLessThanOrEqual(3);
});

test('an outbox that breaks down holds up no other', async () => {
  const vertical = fakeOutbox('vertical', 10, 1);
  vertical.upload = async () => {
    throw new Error('The payload cannot be read.');
  };
  const sales = fakeOutbox('sales', 20, 5);
  const { coordinator } = load(vertical, sales);
  coordinator.start(session);
  await settle();
  expect(sales.waiting).toBe(0);
  expect(coordinator.getState()).toMatchObject({ pending: 1, lastError: 'The payload cannot be read.' });
});

test('offline a pass only counts, and retries after 2, 4, 8 … seconds', async () => {
  const { coordinator, testNetwork } = load(fakeOutbox('sales', 20, 4));
  testNetwork.set({ isConnected: false, isInternetReachable: false });
  coordinator.start(session);
  await settle();
  expect(coordinator.getState()).toMatchObject({ running: false, pending: 4, lastError: 'offline' });
  const passes: number[] = [];
  coordinator.subscribe(({ running }) => running && passes.push(Date.now()));
  await jest.advanceTimersByTimeAsync(14_500);
  const first = passes[0] ?? 0;
  expect(passes.map((time) => time - first)).toEqual([0, 4000, 12_000]);
  expect(log).toEqual([]);

  // Back again, it doesn't rest for what failed without a network.
  await jest.advanceTimersByTimeAsync(1000);
  mockAuthSession.mockRejectedValueOnce(new Error('fetch failed'));
  testNetwork.set({ isConnected: true, isInternetReachable: true });
  await jest.advanceTimersByTimeAsync(3000);
  expect(coordinator.getState().pending).toBe(0);
});

test.each([
  [
    'knows nobody here',
    () => mockMatches.mockResolvedValue(false),
    'Cloud sign-in required; local changes remain queued safely.',
  ],
  [
    'has let a sign-in run out',
    () => mockAuthSession.mockResolvedValue(null),
    'Cloud sign-in expired. Sign in again once; saved sales remain safely queued on this device.',
  ],
  [
    'renews no sign-in',
    () => mockAuthSession.mockRejectedValue(new Error('timeout')),
    'Cloud sign-in could not refresh: timeout',
  ],
  ['does not answer', () => mockReconcile.mockRejectedValue(new Error('Failed to fetch')), 'Failed to fetch'],
])('a cloud that %s leaves the work queued, and counted', async (_, arrange, lastError) => {
  arrange();
  const { coordinator } = load(fakeOutbox('sales', 20, 4));
  coordinator.start(session);
  await settle();
  expect(log).toEqual([]);
  expect(coordinator.getState()).toMatchObject({ running: false, pending: 4, lastError });
});

test('someone who only watches uploads nothing; a workspace of this device alone is never pushed', async () => {
  const { coordinator } = load(fakeOutbox('sales', 20, 4));
  coordinator.start({ ...session, role: 'owner_monitor' });
  await settle();
  coordinator.start({ ...session, branchId: 'main-branch' });
  await jest.advanceTimersByTimeAsync(60_000);
  expect(log).toEqual([]);
  expect(coordinator.getState()).toMatchObject({ running: false, pending: 0 });
});

test('a sign-out ends the pass under way before its next queue', async () => {
  const vertical = fakeOutbox('vertical', 10, 1);
  const { coordinator } = load(vertical, fakeOutbox('sales', 20, 1));
  const upload = vertical.upload;
  vertical.upload = (...input) => {
    coordinator.start(null);
    return upload(...input);
  };
  coordinator.start(session);
  await jest.advanceTimersByTimeAsync(60_000);
  expect(log).toEqual(['vertical']);
  expect(coordinator.getState()).toMatchObject({ running: false, pending: 0 });
});

test('quiesce waits for the pass under way, then nothing starts until resume', async () => {
  const sales = fakeOutbox('sales', 20, 1);
  const { coordinator, requestOperationalSync } = load(sales);
  let finish = () => {};
  const upload = sales.upload;
  sales.upload = async (...input) => {
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    return upload(...input);
  };
  coordinator.start(session);
  await settle();
  const tooLate = expect(coordinator.quiesce(1000)).rejects.toThrow(
    'A saved update is still syncing. Reset did not start; try again in a few seconds.',
  );
  await jest.advanceTimersByTimeAsync(1000);
  await tooLate;
  const quiet = coordinator.quiesce();
  finish();
  await quiet;
  log = [];
  sales.waiting = 3;
  requestOperationalSync('sale');
  await jest.advanceTimersByTimeAsync(60_000);
  expect(log).toEqual([]);
  sales.upload = upload;
  coordinator.resume();
  await settle();
  expect(sales.waiting).toBe(0);
});

test('drain works off the whole backlog and reports on the way', async () => {
  const sales = fakeOutbox('sales', 20, 60, { batch: 25 });
  const { coordinator } = load(sales);
  coordinator.start(session);
  await settle();
  const messages: string[] = [];
  const drained = coordinator.drain('manual', { onProgress: ({ message }) => messages.push(message) });
  await settle();
  expect(await drained).toMatchObject({ pending: 0 });
  expect(sales.waiting).toBe(0);
  expect(messages[0]).toBe('Checking saved sales and cashbox updates');
  expect(messages.at(-1)).toBe('Sales and cashbox updates are synchronized');
});

import { crossDeviceMonitoringService as monitoring } from './monitoringService';

const mockChannels: Array<{
  name: string;
  report: (status: string) => void;
  removed: boolean;
  change: (table: string, row: object) => void;
}> = [];
type ChangeListener = (change: object) => void;
type StatusListener = (status: string) => void;
jest.mock('@/platform/supabase', () => ({
  supabase: {
    channel(name: string) {
      const tables = new Map<string, ChangeListener>();
      const channel = {
        name,
        removed: false,
        report: (_status: string) => {},
        change: (table: string, row: object) => tables.get(table)?.({ new: row, old: {} }),
        on(_kind: string, { table }: { table: string }, listener: ChangeListener) {
          tables.set(table, listener);
          return channel;
        },
        subscribe(listener: StatusListener) {
          channel.report = listener;
          return channel;
        },
      };
      mockChannels.push(channel);
      return channel;
    },
    removeChannel: async (channel: { removed: boolean }) => {
      channel.removed = true;
    },
  },
}));

const business = '11111111-1111-4111-8111-111111111111';
const branch = '22222222-2222-4222-8222-222222222222';

beforeEach(() => {
  jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') });
  mockChannels.length = 0;
});
afterEach(() => {
  jest.runOnlyPendingTimers();
  jest.useRealTimers();
});

test('all who watch a branch share a channel, which outlives a change of screens', () => {
  const changes: string[] = [];
  const statuses: string[] = [];
  const stop = monitoring.subscribe(
    business,
    branch,
    (dataset) => changes.push(dataset),
    (status) => statuses.push(status),
  );
  const [channel] = mockChannels;
  channel?.report('SUBSCRIBED');
  channel?.change('korvel_transactions', { branch_id: 'another' });
  channel?.change('korvel_transactions', { branch_id: branch });
  channel?.change('korvel_transactions', {});
  expect(changes).toEqual(['transactions', 'transactions']);
  stop();
  stop();
  jest.advanceTimersByTime(4000);
  const stopAgain = monitoring.subscribe(business, branch, undefined, (status) => statuses.push(status));
  jest.advanceTimersByTime(60_000);
  expect(mockChannels).toHaveLength(1);
  expect(statuses).toEqual(['connecting', 'live', 'live']);
  stopAgain();
  jest.advanceTimersByTime(5000);
  expect(channel?.removed).toBe(true);
});

test('a workspace of this device alone is offline', () => {
  const statuses: string[] = [];
  monitoring.subscribe('local-business', 'main-branch', undefined, (status) => statuses.push(status));
  expect(statuses).toEqual(['offline']);
});

test('the newest two pages of a dataset and 32 in all are kept', async () => {
  for (const page of [1, 2, 3]) {
    await monitoring.storePage(business, branch, 'timeline', page, [page]);
    jest.advanceTimersByTime(1000);
  }
  expect(await monitoring.readPage(business, branch, 'timeline', 1)).toBeUndefined();
  expect(await monitoring.readPage(business, branch, 'timeline', 3)).toMatchObject({ records: [3] });
  for (let index = 0; index < 31; index += 1)
    await monitoring.storePage(business, `r${index}`, 'timeline', 1, []);
  expect(await monitoring.readPage(business, branch, 'timeline', 2)).toBeUndefined();
  expect(await monitoring.readPage(business, branch, 'timeline', 3)).toBeDefined();
});

test('after a reset, rows from before it do not come back', async () => {
  await monitoring.storePage(business, branch, 'transactions', 1, [{ id: 'old' }]);
  await monitoring.clearScopeAfterReset(business, branch);
  expect(await monitoring.readPage(business, branch, 'transactions', 1)).toBeUndefined();
  const rows = [
    { id: 'late', updated_at: '2026-03-02T07:59:00Z' },
    { id: 'undated' },
    { id: 'new', createdAt: '2026-03-02T08:01:00Z' },
  ];
  await monitoring.storePage(business, branch, 'transactions', 1, rows);
  expect(await monitoring.readPage(business, branch, 'transactions', 1)).toMatchObject({
    records: [{ id: 'new' }],
  });
});

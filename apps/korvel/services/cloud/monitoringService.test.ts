import { forgetAllStores } from '@/apps/korvel/offline/store/storeRegistry';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { crossDeviceMonitoringService as monitoring } from './monitoringService';

const mockChannels: Array<{
  name: string;
  report: (status: string) => void;
  removed: boolean;
  change: (table: string, row: object) => void;
}> = [];
const mockSummary = jest.fn();
type ChangeListener = (change: object) => void;
type StatusListener = (status: string) => void;
jest.mock('@/platform/cloud/supabase', () => ({
  supabase: {
    rpc: (procedure: string) =>
      procedure === 'korvel_monitor_branch_summary' ? mockSummary() : { data: 3, error: null },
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

test('a summary is asked for once, and again after a change that came while the cloud was adding up', async () => {
  const sales = async () => (await monitoring.getBranchSummary(business, branch))?.grossSales;
  mockSummary.mockImplementationOnce(async () => {
    monitoring.invalidate(business, branch);
    return { data: { gross_sales: 100 }, error: null };
  });
  expect(await sales()).toBe(100);
  mockSummary.mockResolvedValue({ data: { gross_sales: 150 }, error: null });
  expect([await sales(), await sales()]).toEqual([150, 150]);
  expect(mockSummary).toHaveBeenCalledTimes(2);
});

test('what the device cannot read is asked of the cloud', async () => {
  forgetAllStores();
  const read = jest.spyOn(keyValueStore, 'getItem').mockRejectedValue(new Error('disk I/O error'));
  mockSummary.mockResolvedValue({ data: { gross_sales: 5 }, error: null });
  expect(await monitoring.getBranchSummary(business, business)).toMatchObject({ grossSales: 5 });
  expect(await monitoring.readPage(business, branch, 'timeline', 1)).toBeUndefined();
  read.mockRestore();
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

import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { concernsBranch } from './monitorChannel';
import { crossDeviceMonitoringService as monitoring } from './monitoringService';

const mockChannels: Array<{
  name: string;
  report: (status: string) => void;
  removed: boolean;
  change: (table: string, row: object) => void;
}> = [];
type ChangeListener = (change: object) => void;
type StatusListener = (status: string) => void;
jest.mock('@/platform/cloud/supabase', () => ({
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

test('whoever watches asks again once the line is back: of what was sold meanwhile nobody tells', () => {
  const stop = monitoring.subscribe(business, branch);
  const [channel] = mockChannels;
  channel?.report('SUBSCRIBED');
  channel?.report('CHANNEL_ERROR');
  const publish = jest.spyOn(cacheAsideService, 'publish');
  channel?.report('SUBSCRIBED');
  expect(publish.mock.calls.flat(2)).toEqual(
    expect.arrayContaining(['transactions', 'cashbox', 'inventory']),
  );
  stop();
});

test('what another branch sells is told too: the owner sees what all of them come to', () => {
  const told = jest.fn();
  cacheAsideService.subscribe(['other_branches'], told);
  monitoring.subscribe(business, branch);
  const [channel] = mockChannels;
  channel?.change('korvel_attendance_records', { branch_id: 'another' });
  jest.advanceTimersByTime(10_000);
  expect(told).not.toHaveBeenCalled();
  channel?.change('korvel_transactions', { branch_id: 'another' });
  jest.advanceTimersByTime(10_000);
  expect(told).toHaveBeenCalledTimes(1);
});

test('a workspace of this device alone is offline', () => {
  const statuses: string[] = [];
  monitoring.subscribe('local-business', 'main-branch', undefined, (status) => statuses.push(status));
  expect(statuses).toEqual(['offline']);
});

test.each([
  [{ branch_id: 'here' }, true],
  [{ branch_id: 'there' }, false],
  [{ source_branch_id: 'there', target_branch_id: 'here' }, true],
  [{ source_branch_id: 'there', target_branch_id: 'elsewhere' }, false],
  [{}, true],
])('a changed row %j concerns this branch: %s', (row, concerned) => {
  expect(concernsBranch(row, 'here')).toBe(concerned);
});

import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { isGDriveConnected } from '@/apps/korvel/services/printing/google/googleAccount';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { runBackupNow, startBackupScheduler } from './backupScheduler';
import { makeBackup } from './createBackup';

jest.mock('./createBackup', () => ({ makeBackup: jest.fn() }));
jest.mock('@/apps/korvel/services/printing/google/googleAccount', () => ({ isGDriveConnected: jest.fn() }));
jest.mock('@/apps/korvel/services/cloud/connectivity', () => ({
  isDeviceOnline: jest.fn(),
  onConnectivityChange: () => () => undefined,
}));

const HOUR = 60 * 60_000;
const lastRun = 'korvel.backup.lastAutoAt.v1';
const lastFull = 'korvel.backup.lastFullAt.v3';
const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString();

beforeEach(() => {
  jest.mocked(isGDriveConnected).mockResolvedValue(true);
  jest.mocked(isDeviceOnline).mockResolvedValue(true);
  jest
    .mocked(makeBackup)
    .mockReset()
    .mockResolvedValue({ status: 'drive_synced' } as never);
});

test.each([
  ['never', undefined, undefined, 'full'],
  ['two hours ago', ago(2), ago(2), undefined],
  ['yesterday', ago(25), ago(72), 'incremental'],
  ['yesterday, whole last week', ago(25), ago(8 * 24), 'full'],
  ['by a clock that ran ahead', ago(-100), ago(-100), 'full'],
])('last made %s', async (_, run, full, kind) => {
  if (run) await keyValueStore.setItem(lastRun, run);
  if (full) await keyValueStore.setItem(lastFull, full);
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'requestIdleCallback'] as never });
  const stop = startBackupScheduler();
  await jest.advanceTimersByTimeAsync(16 * 60_000);
  stop();
  jest.useRealTimers();
  expect(jest.mocked(makeBackup).mock.calls).toEqual(kind ? [[{ kind }]] : []);
});

test('one that stayed on the device does not count as the week’s whole one, and a failed one not at all', async () => {
  jest.mocked(makeBackup).mockResolvedValueOnce({ status: 'drive_sync_failed' } as never);
  await runBackupNow();
  expect([await keyValueStore.getItem(lastRun), await keyValueStore.getItem(lastFull)]).toEqual([
    expect.any(String),
    null,
  ]);
  await keyValueStore.removeItem(lastRun);
  jest.mocked(makeBackup).mockRejectedValueOnce(new Error('full'));
  await expect(runBackupNow()).rejects.toThrow('full');
  expect(await keyValueStore.getItem(lastRun)).toBeNull();
});

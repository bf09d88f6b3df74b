import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { isCloudKorvelSession } from '@/apps/korvel/services/cloud/cloudSession';
import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { syncPendingLocalAccount } from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import { operationalSyncCoordinator } from '@/apps/korvel/services/sync/operationalSyncCoordinator';
import { isStorageFullError } from '@/platform/storage/storageErrors';
import { fillText } from '@/platform/values/filledText';
import { type BackupProgress, type BackupResult, createBackup, retryAllFailedSyncs } from './createBackup';

export type SyncPillOutcome =
  | { kind: 'offline' }
  | {
      kind: 'success';
      backup: BackupResult;
      destination: 'drive' | 'device';
      accountSynced: boolean;
      warnings: readonly string[];
    }
  | { kind: 'error'; message: string };

const DRAIN_MS = 35_000;

const DEVICE_FULL =
  'This device does not have enough temporary storage to prepare the backup. Free some device space, then try again.';

const READABLE: ReadonlyArray<readonly [RegExp, string]> = [
  [
    /(drive|googleapis).*(quota|storageQuotaExceeded|insufficient storage)|(quota|storageQuotaExceeded|insufficient storage).*(drive|googleapis)/is,
    'Google Drive does not have enough available space for this backup. Free some Drive space or use another Google account, then try again.',
  ],
  [
    /(database|disk).*full|SQLITE_FULL|store is full|local storage.*quota|QuotaExceeded|no space left/is,
    DEVICE_FULL,
  ],
  [
    /NOT_CONNECTED/i,
    'Google Drive is not connected. Connect your Google account, then try the Drive backup again.',
  ],
  [
    /network|fetch|timeout/i,
    'The cloud sync could not reach the server. Check the connection and try again; local records remain safe.',
  ],
];

export function readableSyncError(error: unknown): string {
  const message = error instanceof Error ? error.message.trim() : '';
  const known = READABLE.find(([pattern]) => pattern.test(message))?.[1];
  if (known) return known;
  // A browser's refusal may come without any words.
  if (isStorageFullError(error)) return DEVICE_FULL;
  return message
    ? 'The backup could not be completed on this device. Restart Korvel and try again; your existing records remain safe.'
    : 'The backup could not be completed. Your existing local records are still safe.';
}

/** Warns of what still waits for the cloud; it is in the backup as well. */
function warningOf(pending: number, lastError?: string): string[] {
  if (pending <= 0 && !lastError) return [];
  return [
    pending === 1
      ? 'Backup includes 1 saved update still queued for automatic cloud retry.'
      : fillText('Backup includes {count} saved updates still queued for automatic cloud retry.', {
          count: pending,
        }),
  ];
}

const OF_ACCOUNT: Readonly<Record<string, string>> = {
  email_verification_pending:
    'The backup completed, but business setup sync is waiting for email verification.',
  error: 'The backup completed, but business setup sync still needs attention.',
};

/** First everything goes to the cloud that it will take, then a whole backup to the owner's drive. It never fails: it tells. */
export async function backUpNow(
  session: KorvelSession,
  onProgress: (progress: BackupProgress) => void,
): Promise<SyncPillOutcome> {
  const tell = (percent: number, message: string) =>
    onProgress({ phase: 'preparing', completed: 0, total: 1, percent, message });
  try {
    if (!(await isDeviceOnline({ force: true }))) return { kind: 'offline' };
    tell(1, 'Starting backup…');
    tell(2, 'Checking workspace and saved updates…');
    const account = await syncPendingLocalAccount().catch(() => ({ status: 'error' as const }));
    if (isCloudKorvelSession(session)) {
      await operationalSyncCoordinator
        .drain('backup', {
          maxDurationMs: DRAIN_MS,
          onProgress: ({ pass, maxPasses, message }) =>
            tell(Math.round(2 + (16 * pass) / Math.max(1, maxPasses)), message),
        })
        .catch(() => undefined);
    }
    const { pending = 0, lastError } = operationalSyncCoordinator.getState();
    const backup = await createBackup({ onProgress });
    // Backups that earlier runs had to keep on the device.
    void retryAllFailedSyncs().catch(() => undefined);
    return {
      kind: 'success',
      backup,
      destination: backup.status === 'drive_synced' ? 'drive' : 'device',
      accountSynced: account.status === 'synced',
      warnings: [...warningOf(pending, lastError), ...[OF_ACCOUNT[account.status] ?? []].flat()],
    };
  } catch (error) {
    return { kind: 'error', message: readableSyncError(error) };
  }
}

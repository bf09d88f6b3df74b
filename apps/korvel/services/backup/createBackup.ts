import { getValidAccessToken } from '@/apps/korvel/services/printing/google/googleAccount';
import { isGDriveConfigured } from '@/apps/korvel/services/printing/google/googleAuthorization';
import { requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { keepFile } from '@/platform/storage/largeFiles';
import { type BackupIndex, countsOf, sizeOfBackup } from './backupForm';
import {
  type BackupRegistryRecord,
  type BackupStatus,
  isOnDevice,
  loadPayload,
  loadRegistry,
  removeSpareBackups,
  savePayload,
  upsertRecord,
} from './backupRegistry';
import { backupSession, isInCloud } from './backupSession';
import { copyBusiness, whileNobodyCopies } from './copyBusiness';
import { openDeviceFolder } from './deviceFolder';
import { NOT_CONNECTED, requireToken, resolveDriveTokenQuickly, uploadBackup } from './driveStore';
import { withPictures } from './pictures';
import { toPlainFile } from './plainFile';

export interface BackupProgress {
  phase: 'preparing' | 'collecting' | 'uploading' | 'verifying' | 'complete';
  completed: number;
  total: number;
  percent: number;
  message: string;
}

export interface CreateBackupOptions {
  kind?: 'full' | 'incremental';
  /** Keeps it on this device. */
  localOnly?: boolean;
  onProgress?(progress: BackupProgress): void;
}

export interface BackupResult {
  backupId: string;
  status: BackupStatus;
  /** The name of the file on the drive. */
  driveFileName?: string;
  /** The message for the user, where it did not get there. */
  offlineMessage?: string;
  createdAt: string;
  size: number;
  recordCounts: Readonly<Record<string, number>>;
}

type Tell = (
  phase: BackupProgress['phase'],
  percent: number,
  message: string,
  parts?: [number, number],
) => void;

const teller =
  (onProgress: CreateBackupOptions['onProgress']): Tell =>
  (phase, percent, message, [completed, total] = [0, 1]) =>
    onProgress?.({
      phase,
      completed,
      total,
      percent: Math.round(Math.min(100, Math.max(0, percent))),
      message,
    });

const between = (from: number, to: number, completed: number, total: number) =>
  from + ((to - from) * completed) / Math.max(1, total);

/** Copies the open business to the device's own folder. Only while nobody else copies. */
export async function copyToDevice(kind: BackupRegistryRecord['kind'], tell: Tell = () => undefined) {
  const session = await backupSession();
  const { businessId, userId } = session;
  const [profile, branches] = await Promise.all([
    getBusinessProfile(businessId).catch(() => undefined),
    branchService.getCachedBranches(businessId).catch(() => []),
  ]);
  const folder = await openDeviceFolder();
  const index = await copyBusiness(businessId, folder, {
    businessName: profile?.businessName,
    branchIds: branches.map(({ id }) => id),
    userId,
    isInCloud: await isInCloud(session),
    onProgress: (completed, total) =>
      tell('collecting', between(20, 70, completed, total), 'Copying your records…', [completed, total]),
  });
  await savePayload(index);
  const record: BackupRegistryRecord = {
    backupId: index.backupId,
    businessId,
    createdAt: index.exportedAt,
    status: 'local_pending_drive_sync',
    kind,
    verified: true,
    filename: `korvel-backup-${index.exportedAt.slice(0, 10)}-${index.backupId}.json`,
    size: sizeOfBackup(index),
    recordCounts: countsOf(index),
  };
  await upsertRecord(record);
  await removeSpareBackups(folder);
  return { index, record };
}

/** A slow line may take an hour: nobody waits for it with a copy or a restore. */
const whileNobodySends = <T>(work: () => Promise<T>) => keyValueStore.withLock('korvel.backup.sending', work);

/** The record says what became of it, whatever that was. */
async function send(
  token: string,
  index: BackupIndex,
  record: BackupRegistryRecord,
  tell: Tell,
): Promise<string> {
  const lastSyncAttempt = new Date().toISOString();
  try {
    tell('uploading', 72, 'Uploading the verified backup package to Google Drive…');
    const folder = await openDeviceFolder();
    const name = await uploadBackup(
      token,
      index,
      { name: record.filename, kind: record.kind, from: withPictures(folder, index.pictures) },
      (completed, total) =>
        tell(
          'uploading',
          between(72, 98, completed, total),
          'Uploading the verified backup package to Google Drive…',
          [completed, total],
        ),
    );
    const { syncError: _, ...rest } = record;
    await upsertRecord({ ...rest, status: 'drive_synced', filename: name, lastSyncAttempt });
    await whileNobodyCopies(async () => removeSpareBackups(await openDeviceFolder()));
    return name;
  } catch (error) {
    const syncError = (error instanceof Error && error.message) || 'Unknown error';
    await upsertRecord({ ...record, status: 'drive_sync_failed', lastSyncAttempt, syncError });
    throw error;
  }
}

/** Nothing sends such a backup by itself: the next one is a new backup. */
const NOT_SENT = 'Backup saved on this device. It is not in Google Drive yet.';

/**
 * Every backup is whole, and complete on the device before anything of it is sent. It is made one at a time: a second press
 * waits for the first, and then has little left to copy.
 */
export async function makeBackup({
  kind = 'full',
  localOnly = false,
  onProgress,
}: CreateBackupOptions = {}): Promise<BackupResult> {
  const tell = teller(onProgress);
  tell('preparing', 20, 'Checking backup destination…');
  const token = localOnly ? null : await resolveDriveTokenQuickly();
  const { index, record } = await whileNobodyCopies(() => copyToDevice(kind, tell));
  const { backupId, createdAt, size, recordCounts } = record;
  const made = { backupId, createdAt, size, recordCounts };
  if (!token) {
    const staysHere = localOnly || !isGDriveConfigured();
    const message = staysHere ? 'Backup saved safely on this device.' : NOT_SENT;
    tell('complete', 100, message, [1, 1]);
    return {
      ...made,
      status: 'local_pending_drive_sync',
      offlineMessage: staysHere ? 'Backup saved on this device.' : NOT_SENT,
    };
  }
  try {
    const driveFileName = await whileNobodySends(() => send(token, index, record, tell));
    tell('complete', 100, 'Backup complete and verified in Google Drive.', [1, 1]);
    return { ...made, status: 'drive_synced', driveFileName };
  } catch {
    tell('complete', 100, NOT_SENT, [1, 1]);
    return {
      ...made,
      status: 'drive_sync_failed',
      offlineMessage:
        'Backup saved safely on this device. It did not reach Google Drive. Press Retry Sync to send it.',
    };
  }
}

/** Everything in one file, for a place that its owner chooses. False for somebody who changed their mind. */
export async function saveBackupFile(onProgress?: CreateBackupOptions['onProgress']): Promise<boolean> {
  await requireRight('settings.manage');
  await requireOwnerAtCounter('backup_file');
  return whileNobodyCopies(async () => {
    const { index, record } = await copyToDevice('full', teller(onProgress));
    const place = withPictures(await openDeviceFolder(), index.pictures);
    const name = `${record.filename.slice(0, 'korvel-backup-2026-01-01'.length)}.korvel.gz`;
    const file = { name, mimeType: 'application/gzip', title: 'Save a backup file' };
    const result = await keepFile(file, toPlainFile(index, place));
    if (result !== 'saved' && result !== 'shared') return false;
    await upsertRecord({ ...record, savedAt: new Date().toISOString() });
    return true;
  });
}

/** Makes a backup for a person, who needs the right to it: a backup holds all that the business keeps. */
export async function createBackup(options?: CreateBackupOptions): Promise<BackupResult> {
  await requireRight('settings.manage');
  return makeBackup(options);
}

/** Sends what was kept on this device, the newest first. */
export const retryAllFailedSyncs = (): Promise<{ synced: number; failed: number }> =>
  whileNobodySends(async () => {
    if (!(await getValidAccessToken())) throw new Error(NOT_CONNECTED);
    // Others may have had a business on this device, and a drive of their own.
    const { businessId } = await backupSession();
    const isOwn = (record: BackupRegistryRecord) => record.businessId === businessId && isOnDevice(record);
    let [synced, failed] = [0, 0];
    for (const record of (await loadRegistry()).records.filter(isOwn)) {
      const sent = await syncBackupToDrive(record).then(
        () => true,
        () => false,
      );
      if (sent) synced += 1;
      else failed += 1;
    }
    return { synced, failed };
  });

async function syncBackupToDrive(record: BackupRegistryRecord): Promise<void> {
  const index = await loadPayload(record.backupId);
  if (!index) throw new Error('Local backup payload not found. It may have already been synced.');
  await send(await requireToken(), index, record, () => undefined);
}

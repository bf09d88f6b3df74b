import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import {
  BACKUP_PAYLOAD_PREFIX,
  BACKUP_REGISTRY_KEY,
  retryAfterStoragePressure,
} from '@/apps/korvel/offline/store/storagePressure';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { allPiecesOf, asIndex, type BackupIndex } from './backupForm';
import type { DeviceFolder } from './deviceFolder';

export type BackupStatus = 'local_pending_drive_sync' | 'drive_synced' | 'drive_sync_failed';

export interface BackupRegistryRecord {
  backupId: string;
  businessId: string;
  createdAt: string;
  status: BackupStatus;
  kind: 'full' | 'incremental';
  /** Every record was read back from it. */
  verified: boolean;
  filename: string;
  size: number;
  /** By kind of record. */
  recordCounts: Readonly<Record<string, number>>;
  lastSyncAttempt?: string;
  syncError?: string;
  /** Somebody took it along as a file. */
  savedAt?: string;
}

export interface BackupRegistry {
  /** Newest first. */
  records: readonly BackupRegistryRecord[];
  lastUpdatedAt: string;
}

export interface BackupReadiness {
  status: 'safe' | 'offline_safe' | 'no_backup';
  lastBackupAt: string | null;
  pendingCount: number;
  failedCount: number;
}

/** A backup on the drive no longer counts among them. */
const MOST_KEPT = 30;
const MOST_KNOWN = 200;

const registry = createJsonStore<BackupRegistry>({
  key: BACKUP_REGISTRY_KEY,
  defaults: () => ({ records: [], lastUpdatedAt: '' }),
  normalize: (stored) => {
    const { records, lastUpdatedAt = '' } = (stored ?? {}) as Partial<BackupRegistry>;
    return { records: Array.isArray(records) ? records : [], lastUpdatedAt };
  },
  owner: 'installation',
});

export const loadRegistry = (): Promise<BackupRegistry> => registry.load();
export const subscribeRegistry = registry.subscribe;

export const isOnDevice = ({ status }: BackupRegistryRecord): boolean => status !== 'drive_synced';

export const upsertRecord = (record: BackupRegistryRecord): Promise<BackupRegistry> =>
  registry.update(({ records }) => {
    const isKnown = records.some(({ backupId }) => backupId === record.backupId);
    const next = isKnown
      ? records.map((other) => (other.backupId === record.backupId ? record : other))
      : [record, ...records];
    return { records: next.slice(0, MOST_KNOWN), lastUpdatedAt: new Date().toISOString() };
  });

export const payloadKey = (backupId: string): string => BACKUP_PAYLOAD_PREFIX + backupId;

export const savePayload = (index: BackupIndex): Promise<void> =>
  retryAfterStoragePressure(() => keyValueStore.setItem(payloadKey(index.backupId), JSON.stringify(index)));

/** Null for one that is no longer here, or that cannot be read. */
export async function loadPayload(backupId: string): Promise<BackupIndex | null> {
  try {
    return asIndex(JSON.parse((await keyValueStore.getItem(payloadKey(backupId))) ?? 'null'));
  } catch {
    return null;
  }
}

/**
 * Keeps what can be restored from here, and the newest backup whatever it is: the next one builds on its pieces. Answers how many
 * pieces went.
 */
export async function removeSpareBackups(folder: DeviceFolder, keepsNewest = true): Promise<number> {
  const { records } = await registry.load();
  const kept = new Set([
    ...records.filter(isOnDevice).slice(0, MOST_KEPT),
    ...(keepsNewest ? records.slice(0, 1) : []),
  ]);
  const isGone = (record: BackupRegistryRecord) => isOnDevice(record) && !kept.has(record);
  if (records.some(isGone)) {
    await registry.update((current) => ({
      ...current,
      records: current.records.filter((one) => !isGone(one)),
    }));
  }
  const ids = new Set([...kept].map(({ backupId }) => payloadKey(backupId)));
  const spare = (await keyValueStore.keys(payloadKey(''))).filter((key) => !ids.has(key));
  if (spare.length > 0) await keyValueStore.write({ remove: spare });
  const pieces = new Set<string>();
  for (const { backupId } of kept) {
    const index = await loadPayload(backupId);
    for (const { hash } of index ? allPiecesOf(index) : []) pieces.add(hash);
  }
  return folder.removeAllBut(pieces);
}

export async function getBackupReadiness(businessId?: string): Promise<BackupReadiness> {
  const all = await registry.load().catch(() => undefined);
  const records = (all?.records ?? []).filter((record) => !businessId || record.businessId === businessId);
  const synced = records.filter((record) => !isOnDevice(record));
  const newest = (list: readonly BackupRegistryRecord[]) =>
    list.reduce<string | null>(
      (latest, { createdAt }) => (createdAt > (latest ?? '') ? createdAt : latest),
      null,
    );
  return {
    status: synced.length > 0 ? 'safe' : records.length > 0 ? 'offline_safe' : 'no_backup',
    lastBackupAt: newest(synced.length > 0 ? synced : records),
    pendingCount: records.length - synced.length,
    failedCount: records.filter(({ status }) => status === 'drive_sync_failed').length,
  };
}

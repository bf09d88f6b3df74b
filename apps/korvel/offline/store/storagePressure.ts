import { keyValueStore } from '@/platform/storage/keyValueStore';
import { isStorageFullError } from '@/platform/storage/storageErrors';

const SNAPSHOT_PREFIXES = [
  'korvel.pos.catalog-snapshot.v1',
  'korvel.timeline.snapshot.v1',
  'korvel.notifications.snapshot.v1',
  'korvel.dashboard.snapshot.v1',
  'korvel.dashboard.session-snapshot.v1',
  'korvel.customer-support.snapshot.v1',
  'korvel.pos.daily-ranking.v1',
];

const SEQUENCE_KEY = /^korvel\.txSeq\.(\d{4})(\d{2})(\d{2})$/;
const SEQUENCE_KEPT_MS = 45 * 24 * 60 * 60 * 1000;

export const BACKUP_REGISTRY_KEY = 'korvel.backup.registry.v1';
export const BACKUP_PAYLOAD_PREFIX = 'korvel.backup.payload.';

const PRODUCT_CACHE_KEY = 'korvel.products.cache';
const PRODUCT_CHUNK_KEY = /^korvel\.products\.cache\.chunk\.(\d+)$/;

const declared: Array<(key: string) => boolean> = [];

/** A store that can make its value again enters its keys here. */
export function declareRebuildable(holds: (key: string) => boolean): void {
  declared.push(holds);
}

function isOldSequence(key: string): boolean {
  const date = SEQUENCE_KEY.exec(key);
  return date !== null && Date.now() - Date.parse(`${date[1]}-${date[2]}-${date[3]}`) > SEQUENCE_KEPT_MS;
}

async function readRecord(key: string): Promise<Record<string, unknown> | null> {
  try {
    const stored: unknown = JSON.parse((await keyValueStore.getItem(key)) ?? 'null');
    return typeof stored === 'object' ? (stored as Record<string, unknown> | null) : null;
  } catch {
    return null;
  }
}

async function uploadedBackups(): Promise<Set<string>> {
  const records = (await readRecord(BACKUP_REGISTRY_KEY))?.records;
  if (!Array.isArray(records)) return new Set();
  const uploaded = records.filter((record) => record?.status === 'drive_synced' && record.backupId);
  return new Set(uploaded.map((record) => `${BACKUP_PAYLOAD_PREFIX}${record.backupId}`));
}

async function firstOrphanedChunk(): Promise<number> {
  const header = await readRecord(PRODUCT_CACHE_KEY);
  if (!header) return Number.POSITIVE_INFINITY;
  return Math.max(0, Number(header.productChunks ?? 0) || 0);
}

/** Deletes what the app can make again or needs no more, and answers the deleted keys. */
export async function releaseRebuildableStorage(): Promise<string[]> {
  const keys = await keyValueStore.keys();
  const backups = await uploadedBackups();
  const orphanedFrom = await firstOrphanedChunk();
  const released = keys.filter((key) => {
    const chunk = PRODUCT_CHUNK_KEY.exec(key);
    return (
      SNAPSHOT_PREFIXES.some((prefix) => key.startsWith(prefix)) ||
      declared.some((holds) => holds(key)) ||
      isOldSequence(key) ||
      backups.has(key) ||
      (chunk !== null && Number(chunk[1]) >= orphanedFrom)
    );
  });
  if (released.length > 0) await keyValueStore.write({ remove: released });
  return released;
}

/** Runs a write and, when the device has no room for it, frees rebuildable data and runs it once more. */
export async function retryAfterStoragePressure<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write();
  } catch (error) {
    if (!isStorageFullError(error)) throw error;
    await releaseRebuildableStorage();
    return write();
  }
}

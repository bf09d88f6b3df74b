import { useEffect, useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import {
  type BackupReadiness,
  type BackupRegistryRecord,
  getBackupReadiness,
  loadRegistry,
  subscribeRegistry,
} from '@/apps/korvel/services/backup/backupRegistry';
import { backupSession, isInCloud } from '@/apps/korvel/services/backup/backupSession';
import { listRestoreAudit } from '@/apps/korvel/services/backup/restoreAuditLog';
import { getConnectedEmail, isGDriveConnected } from '@/apps/korvel/services/printing/google/googleAccount';
import { isGDriveConfigured } from '@/apps/korvel/services/printing/google/googleAuthorization';
import { getOpenPasswordlessWorkspace } from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { freeSpace } from '@/platform/storage/files';

export interface KnownBackups {
  /** "unavailable" in a build without a key to it. */
  drive: 'unavailable' | 'not_connected' | 'connected';
  email: string | null;
  /** The business's records are in the owner's online account as well. */
  isOnline: boolean;
  /** But no login leads to it: it opens on this device alone. */
  hasNoLogin: boolean;
  readiness: BackupReadiness;
  records: readonly BackupRegistryRecord[];
  restores: Awaited<ReturnType<typeof listRestoreAudit>>;
  /** The free room on this device in bytes; null where nobody can say. */
  freeBytes: number | null;
}

async function load(businessId: string): Promise<KnownBackups> {
  const isConfigured = isGDriveConfigured();
  const [isConnected, email, isOnline, loginless, readiness, { records }, restores, freeBytes] =
    await Promise.all([
      isConfigured && isGDriveConnected().catch(() => false),
      getConnectedEmail(),
      backupSession()
        .then(isInCloud)
        .catch(() => false),
      getOpenPasswordlessWorkspace().catch(() => null),
      getBackupReadiness(businessId),
      loadRegistry(),
      listRestoreAudit(businessId, 5).catch(() => []),
      freeSpace().catch(() => null),
    ]);
  return {
    drive: isConfigured ? (isConnected ? 'connected' : 'not_connected') : 'unavailable',
    email: isConnected ? email : null,
    isOnline,
    hasNoLogin: isOnline && loginless !== null,
    readiness,
    records: records.filter((record) => record.businessId === businessId),
    restores,
    freeBytes,
  };
}

export function useBackups(businessId: string) {
  const [changes, setChanges] = useState(0);
  useEffect(() => subscribeRegistry(() => setChanges((count) => count + 1)), []);
  return useLoaded({ of: businessId, by: changes, domains: ['settings'], load: () => load(businessId) });
}

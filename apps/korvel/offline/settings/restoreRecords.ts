/*
 * Describes how attempts to restore a backup are recorded: each entry is written once, no
 * permission is listed for changing or removing it, and it is marked to outlive a restore, so that
 * restoring does not wipe the account of itself.
 */
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';

/** An attempt to restore a backup, whatever became of it. */
export interface RestoreAuditEntry extends BusinessRecord {
  restoredByUserId?: string;
  restoredByEmail?: string;
  deviceId: string;
  backupFile: string;
  backupExportedAt?: string;
  restoredAt: string;
  appVersion: string;
  recordCounts: Readonly<Record<string, number>>;
  /**
   * Failed attempts are recorded too, so an entry alone does not prove that data was replaced.
   */
  success: boolean;
  errorMessage?: string;
}

export const restoreAudit = declareRecords<RestoreAuditEntry>({
  name: 'restore_audit',
  columns: { restored_at: (entry) => entry.restoredAt },
  indexes: ['restored_at'],
  domains: ['settings', 'notifications'],
  isWritten: 'once',
  survivesRestore: true,
  access: {
    dataset: 'restores',
    read: ['settings.manage'],
    add: ['settings.manage'],
    change: [],
    remove: [],
  },
  cloud: wholeRecord({ table: 'korvel_restore_audit' }),
});

/*
 * Notes a restore as a record of its business, with who did it, when and on which device, and
 * lists such notes again.
 */
import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { type RestoreAuditEntry, restoreAudit } from '@/apps/korvel/offline/settings/restoreRecords';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { newUuid } from '@/platform/values/newUuid';

/**
 * The caller tells only what the restore itself knows; recordRestoreAudit fills in the rest.
 */
type Told = Pick<
  RestoreAuditEntry,
  'backupFile' | 'backupExportedAt' | 'recordCounts' | 'success' | 'errorMessage'
>;

/** Who has put back what. Whether it can be noted changes nothing about the restore. */
export async function recordRestoreAudit(told: Told, session: KorvelSession): Promise<void> {
  // Finding the device id and saving both happen inside, so a failure of either ends as a warning
  // and the caller's await still resolves.
  try {
    const { businessId, userId, email } = session;
    const restoredAt = new Date().toISOString();
    // One time serves as both updatedAt and restoredAt, so the two agree.
    const entry: RestoreAuditEntry = {
      ...told,
      id: newUuid(),
      businessId,
      updatedAt: restoredAt,
      restoredAt,
      restoredByUserId: userId,
      restoredByEmail: email,
      deviceId: await getOrCreateDeviceId(),
      appVersion: buildSettings.appVersion,
    };
    await restoreAudit.save([entry]);
  } catch (error) {
    console.warn('A restore was not noted.', error);
  }
}

/** Newest first. */
export const listRestoreAudit = (businessId: string, limit = 40): Promise<RestoreAuditEntry[]> =>
  restoreAudit.find({ businessId }, { order: 'restored_at DESC', limit });

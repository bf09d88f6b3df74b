import { type AuditActor, type AuditSignature, createAuditLog, signatureOf } from './auditLog';
import { mutationAuditService } from './mutationAuditService';

export interface SettingsAuditRecord extends AuditSignature {
  /** Machine name of the change, as in "branch_settings_changed". */
  action: string;
  title: string;
  previousValue: string;
  newValue: string;
}

export interface SettingsChange
  extends Pick<SettingsAuditRecord, 'action' | 'title' | 'previousValue' | 'newValue'> {
  actor?: AuditActor;
}

const log = createAuditLog<SettingsAuditRecord>('korvel.settings.audit.v1');

/** A readable history of changed settings, each of which also stands in the audit trail of its branch. */
export const settingsAuditService = {
  async record({ actor, ...change }: SettingsChange): Promise<SettingsAuditRecord> {
    const record = await log.add({ ...signatureOf('settings-audit', actor), ...change });
    if (record.businessId && record.branchId) {
      await mutationAuditService.record({
        id: `settings:${record.id}`,
        eventType: `settings.${record.action}`,
        module: 'Settings',
        action: record.title,
        summary: 'Business settings changed',
        businessId: record.businessId,
        branchId: record.branchId,
        entityType: 'setting',
        entityId: record.action,
        relatedRoute: '/korvel/settings',
        actor: { id: actor?.userId, email: actor?.email },
        source: 'local_offline',
        outcome: 'success',
        before: { value: record.previousValue },
        after: { value: record.newValue },
        changedFields: [record.action],
      });
    }
    return record;
  },

  /** Newest first. */
  listRecords: (): Promise<SettingsAuditRecord[]> => log.list(),
};

import { type AuditActor, type AuditSignature, actorInTrail, createAuditLog, signatureOf } from './auditLog';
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

/** The names of fields, and that there were others before: no words for people. */
const isOfPrograms = (value: string) => /^(Changed fields:|Previous )/.test(value);

/** A readable history of changed settings, each of which also stands in the audit trail of its branch. */
export const settingsAuditService = {
  async record({ actor, ...change }: SettingsChange): Promise<SettingsAuditRecord> {
    const record = await log.add({ ...signatureOf('settings-audit', actor), ...change });
    if (record.businessId && record.branchId) {
      await mutationAuditService.record({
        id: `settings:${record.id}`,
        eventType: `settings.${record.action}`,
        module: 'Settings',
        action: record.action,
        summary: record.title,
        about: [record.previousValue, record.newValue].some(isOfPrograms)
          ? undefined
          : [record.previousValue, record.newValue].filter(Boolean).join(' → '),
        businessId: record.businessId,
        branchId: record.branchId,
        entityType: 'setting',
        entityId: record.action,
        relatedRoute: '/korvel/settings',
        actor: await actorInTrail(actor),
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

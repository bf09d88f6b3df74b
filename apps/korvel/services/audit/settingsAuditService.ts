import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { newestOf, shortId } from './auditLog';
import { mutationAuditService } from './mutationAuditService';

export interface SettingsAuditRecord {
  id: string;
  /** Machine name of the change, as in "branch_settings_changed". */
  action: string;
  title: string;
  previousValue: string;
  newValue: string;
  actorEmail?: string;
  actorUserId?: string;
  businessId?: string;
  branchId?: string;
  createdAt: string;
  syncStatus: 'pending';
  source: 'local_offline';
}

export interface SettingsChange
  extends Pick<SettingsAuditRecord, 'action' | 'title' | 'previousValue' | 'newValue'> {
  actor?: { email?: string; userId?: string; businessId?: string; branchId?: string };
}

const log = createJsonStore<SettingsAuditRecord[]>({
  key: 'korvel.settings.audit.v1',
  owner: 'log',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

/** A readable history of changed settings, each of which also stands in the audit trail of its branch. */
export const settingsAuditService = {
  async record({ actor, ...change }: SettingsChange): Promise<SettingsAuditRecord> {
    const record: SettingsAuditRecord = {
      id: shortId('settings-audit'),
      ...change,
      actorEmail: actor?.email,
      actorUserId: actor?.userId,
      businessId: actor?.businessId,
      branchId: actor?.branchId,
      createdAt: new Date().toISOString(),
      syncStatus: 'pending',
      source: 'local_offline',
    };
    await log.update((records) => newestOf([record, ...records]));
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
  listRecords: (): Promise<SettingsAuditRecord[]> => log.load(),
};

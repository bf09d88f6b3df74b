import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { newestOf, shortId } from './auditLog';
import { mutationAuditService } from './mutationAuditService';

export interface SecurityActor {
  userId?: string;
  email?: string;
  businessId?: string;
  branchId?: string;
}

export type SecurityAction =
  | 'void_pin_set'
  | 'void_pin_removed'
  | 'owner_pin_policy_changed'
  | 'inventory_reset_pin_set'
  | 'inventory_reset_pin_removed';

export interface SecurityAuditRecord {
  id: string;
  action: SecurityAction;
  actorEmail?: string;
  actorUserId?: string;
  businessId?: string;
  branchId?: string;
  createdAt: string;
  syncStatus: 'pending';
  source: 'local_offline';
}

const log = createJsonStore<SecurityAuditRecord[]>({
  key: 'korvel.security.audit.v1',
  owner: 'log',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

/** Who changed what protects the business. It outlives the reset of a branch. */
export const securityAuditService = {
  /** `deed` is the transaction of the change itself, where it has one. */
  async record(
    action: SecurityAction,
    actor: SecurityActor = {},
    deed?: Together,
  ): Promise<SecurityAuditRecord> {
    const { businessId, branchId, email, userId } = actor;
    const record: SecurityAuditRecord = {
      id: shortId('security-audit'),
      action,
      actorEmail: email,
      actorUserId: userId,
      businessId,
      branchId,
      createdAt: new Date().toISOString(),
      syncStatus: 'pending',
      source: 'local_offline',
    };
    await log.update((records) => newestOf([record, ...records]));
    if (businessId && branchId) {
      const event = {
        id: `security:${record.id}`,
        eventType: `security.${action}`,
        module: 'Security',
        action: action.replaceAll('_', ' '),
        summary: 'Security setting changed',
        businessId,
        branchId,
        entityType: 'security_setting',
        entityId: action,
        relatedRoute: '/korvel/settings',
        actor: { id: userId, email },
        source: 'local_offline' as const,
        after: { action },
      };
      await mutationAuditService.record(event, deed);
    }
    return record;
  },

  /** Newest first. */
  listRecords: (): Promise<SecurityAuditRecord[]> => log.load().catch(() => []),
};

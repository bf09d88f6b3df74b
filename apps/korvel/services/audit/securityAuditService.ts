import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { type AuditActor, actorInTrail, signatureOf } from './auditLog';
import { type SecurityAction, type SecurityAuditRecord, securityLog } from './auditStores';
import { mutationAuditService } from './mutationAuditService';

const SUMMARIES: Readonly<Record<SecurityAction, string>> = {
  void_pin_set: 'Owner PIN Changed',
  void_pin_removed: 'Owner PIN Removed',
  owner_pin_policy_changed: 'What the Owner PIN is asked for',
  inventory_reset_pin_set: 'Inventory Reset PIN Changed',
  inventory_reset_pin_removed: 'Inventory Reset PIN Removed',
};

/** Who changed what protects the business. It outlives the reset of a branch. */
export const securityAuditService = {
  /** `deed` is the transaction of the change itself, where it has one. */
  async record(
    action: SecurityAction,
    actor: AuditActor = {},
    deed?: Together,
  ): Promise<SecurityAuditRecord> {
    const { businessId, branchId } = actor;
    const record = await securityLog.add({ ...signatureOf('security-audit', actor), action });
    if (businessId && branchId) {
      const event = {
        id: `security:${record.id}`,
        eventType: `security.${action}`,
        module: 'Security',
        action,
        summary: SUMMARIES[action],
        businessId,
        branchId,
        entityType: 'security_setting',
        entityId: action,
        relatedRoute: '/korvel/settings',
        actor: await actorInTrail(actor),
        source: 'local_offline' as const,
        after: { action },
      };
      await mutationAuditService.record(event, deed);
    }
    return record;
  },

  /** Newest first. */
  listRecords: (): Promise<SecurityAuditRecord[]> => securityLog.list().catch(() => []),
};

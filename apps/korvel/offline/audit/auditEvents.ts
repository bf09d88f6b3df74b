import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import type { AuditEvent } from './records';

/** Every event that this device has recorded, as far back as it goes. They reach the cloud as the branch's timeline. */
export const auditEvents = declareRecords<AuditEvent>({
  name: 'audit_events',
  survivesRestore: true,
  domains: ['timeline', 'notifications', 'reports'],
  columns: {
    created_at: (event) => event.createdAt,
    entity_id: (event) => event.entityId,
    sync_status: (event) => event.syncStatus,
  },
  indexes: [
    'branch_id, created_at',
    'branch_id, entity_id, created_at',
    'branch_id, sync_status, created_at',
  ],
});

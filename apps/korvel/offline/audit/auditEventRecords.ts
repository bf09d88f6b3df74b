import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import type { AuditEvent } from './records';

/** Every event that this device has recorded, as far back as it goes. They reach the cloud as the branch's timeline. */
export const auditEvents = declareRecords<AuditEvent>({
  name: 'audit_events',
  isSearched: true,
  survivesRestore: true,
  domains: ['timeline', 'notifications', 'reports'],
  columns: {
    created_at: (event) => event.createdAt,
    entity_id: (event) => event.entityId,
    sync_status: (event) => event.syncStatus,
    /** All that a timeline may say of it. */
    search: ({ summary, action, actor, failureReason, entityId }) =>
      searchForm(summary, action, actor.name, actor.email, failureReason, entityId),
  },
  indexes: [
    'branch_id, created_at',
    'branch_id, entity_id, created_at',
    'branch_id, sync_status, created_at',
  ],
});

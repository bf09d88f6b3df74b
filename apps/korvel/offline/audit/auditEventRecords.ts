import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import { formatPeso } from '@/platform/values/money';
import { searchForm } from '@/platform/values/searchForm';
import { categoryOfModule, trailPart } from './activityCategory';
import type { AuditEvent } from './types';

/** Refunds and stock have records of their own, which say more. */
export const isToldElsewhere = (id: string): boolean => /^(refund|inventory):/.test(id);

/** Every event that this device has recorded, as far back as it goes. They reach the cloud as the branch's timeline. */
export const auditEvents = declareRecords<AuditEvent>({
  name: 'audit_events',
  isSearched: true,
  survivesRestore: true,
  domains: ['timeline', 'notifications', 'reports'],
  columns: {
    created_at: (event) => event.createdAt,
    category: ({ module }) => categoryOfModule(module),
    entity_id: (event) => event.entityId,
    sync_status: (event) => event.syncStatus,
    /** All that a timeline may say of it. */
    search: ({ summary, about, amount, action, actor, failureReason, entityId }) =>
      searchForm(
        ...[summary, about, amount === undefined ? '' : formatPeso(amount), action],
        ...[actor.name, actor.email, failureReason, entityId],
      ),
  },
  adds: ({ id, createdAt, module }) =>
    isToldElsewhere(id) ? [] : [{ on: createdAt, part: trailPart(categoryOfModule(module)) }],
  indexes: [
    'branch_id, created_at',
    'branch_id, category, created_at',
    'branch_id, entity_id, created_at',
    'branch_id, sync_status, created_at',
  ],
});

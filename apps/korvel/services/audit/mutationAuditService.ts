import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEntry, AuditEvent } from '@/apps/korvel/offline/audit/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { deviceName } from '@/platform/device/deviceName';
import { newUuid } from '@/platform/values/newUuid';
import { auditOutbox } from './auditOutbox';
import { toAuditEvent } from './auditRules';

/** Events that the device could not store, being full, say: they go with the next one. */
let unstored: AuditEvent[] = [];

const isForCloud = ({ businessId, branchId }: AuditEvent) => isCloudWorkspaceScope(businessId, branchId);

async function store(events: readonly AuditEvent[], together: Together): Promise<void> {
  await auditEvents.save(events, together);
  const waiting = events
    .filter(isForCloud)
    .map(({ id, businessId, branchId }) => ({ id, businessId, branchId }));
  await auditOutbox.enqueue(waiting, together);
}

interface LocalQuery {
  businessId: string;
  branchId: string;
  limit?: number;
  after?: string | null;
  syncStatus?: AuditEvent['syncStatus'];
  entityId?: string;
}

/** The one trail of who changed what: the timeline, the notifications and the owner's monitoring read it. */
export const mutationAuditService = {
  /**
   * Stores the event on this device; it goes up by itself. An event that is there already stays as it is. Given the
   * transaction of what it tells of, it is stored with that or not at all; without one, this never fails.
   */
  async record(entry: AuditEntry, deed?: Together): Promise<AuditEvent> {
    const event = toAuditEvent({ deviceLabel: deviceName(), ...entry });
    if (deed) {
      const known = await auditEvents.get(event, event.id, deed);
      if (!known) await store([event], deed);
      return known ?? event;
    }
    const late = unstored;
    unstored = [];
    try {
      return await writeTogether(async (together) => {
        const known = await auditEvents.get(event, event.id, together);
        await store(known ? late : [...late, event], together);
        return known ?? event;
      });
    } catch {
      unstored = [...late, ...unstored, event];
      return event;
    }
  },

  /** Records many events at once that can't have been told before. */
  async recordNew(entries: readonly AuditEntry[], deed: Together): Promise<void> {
    const deviceLabel = deviceName();
    const events = entries.map((entry) => toAuditEvent({ deviceLabel, id: newUuid(), ...entry }));
    await store(events, deed);
  },

  /** One page of what this device has recorded, as far back as it goes. */
  async pageLocal({ businessId, branchId, syncStatus, entityId, ...page }: LocalQuery) {
    const filters = Object.entries({ sync_status: syncStatus, entity_id: entityId }).filter(
      ([, value]) => value,
    );
    const { records, next } = await auditEvents.page(
      { businessId, branchId },
      {
        ...page,
        by: 'created_at',
        descending: true,
        where: filters.map(([column]) => `${column} = ?`).join(' AND '),
        params: filters.map(([, value]) => value ?? null),
      },
    );
    return { rows: records, nextCursor: next };
  },
};

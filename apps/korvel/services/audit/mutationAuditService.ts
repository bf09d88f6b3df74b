import { auditEvents } from '@/apps/korvel/offline/audit/auditEvents';
import type { AuditEntry, AuditEvent } from '@/apps/korvel/offline/audit/records';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { removeWaiting } from '@/apps/korvel/offline/store/waitingRows';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { deleteCloudAuditEvents, readCloudAuditEvents } from './auditCloud';
import { auditOutbox } from './auditOutbox';
import { classifyAuditEvent, toAuditEvent } from './auditRules';

/** What the device could not store, being full, say: it goes with the next event. */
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
    const event = toAuditEvent(entry);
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

  recordFailure: (entry: Omit<AuditEntry, 'outcome' | 'priority'>): Promise<AuditEvent> =>
    mutationAuditService.record({ ...entry, outcome: 'failed', priority: 'critical' }),

  classify: classifyAuditEvent,

  /** Newest first, of this device and of the branch's others. */
  async list(businessId: string, branchId: string, limit = 500): Promise<AuditEvent[]> {
    const [local, cloud] = await Promise.all([
      mutationAuditService.pageLocal({ businessId, branchId, limit }),
      readCloudAuditEvents(businessId, branchId, limit).catch((): AuditEvent[] => []),
    ]);
    const events = new Map([...local.rows, ...cloud].map((event) => [event.id, event]));
    return [...events.values()]
      .filter((event) => event.businessId === businessId && event.branchId === branchId)
      .sort((a, b) => (a.createdAt < b.createdAt ? 1 : a.createdAt > b.createdAt ? -1 : 0))
      .slice(0, limit);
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

  /** How many events the cloud has yet to hear of. */
  getPendingCount: async (): Promise<number> => (await auditOutbox.health()).pendingCount,

  /** Takes back events that were only an example. Answers how many this device had. */
  async removeByIdPrefix(businessId: string, branchId: string, prefix: string): Promise<number> {
    // As everywhere, an empty prefix removes nothing.
    if (!prefix) return 0;
    const removed = await writeTogether(async (together) => {
      const found = await auditEvents.find(
        { businessId, branchId },
        { where: 'id >= ? AND id < ?', params: [prefix, `${prefix}\uffff`] },
        together,
      );
      const ids = found.map(({ id }) => id);
      await auditEvents.remove({ businessId }, ids, together);
      await removeWaiting(auditOutbox.key, found, together);
      return ids.length;
    });
    await deleteCloudAuditEvents(businessId, branchId, prefix).catch(() => {});
    return removed;
  },
};

import { auditLedger } from '@/apps/korvel/offline/audit/auditLedger';
import { auditTrail } from '@/apps/korvel/offline/audit/auditTrail';
import type { AuditEntry, AuditEvent } from '@/apps/korvel/offline/audit/records';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { deleteCloudAuditEvents, readCloudAuditEvents, uploadAuditEvent } from './auditCloud';
import { classifyAuditEvent, toAuditEvent } from './auditRules';

const EVENTS_OF_A_BATCH = 25;

const listeners = new Set<() => void>();

function announce() {
  for (const listener of [...listeners]) {
    try {
      listener();
    } catch (error) {
      console.error('A listener to the audit trail failed.', error);
    }
  }
  cacheAsideService.publish(['timeline', 'notifications', 'reports']);
}

export const waitsForUpload = (event: AuditEvent) =>
  event.syncStatus !== 'synced' && isCloudWorkspaceScope(event.businessId, event.branchId);

async function uploadNow(event: AuditEvent) {
  if (await uploadAuditEvent(event)) await mutationAuditService.markSynced([event.id]);
}

/** The one trail of who changed what: the timeline, the notifications and the owner's monitoring read it. */
export const mutationAuditService = {
  /** Stores the event on this device, then sends it up where that is possible. Never fails. */
  async record(entry: AuditEntry): Promise<AuditEvent> {
    const event = toAuditEvent(entry);
    const stored = await auditTrail.add(event);
    if (stored !== event) return stored;
    announce();
    await auditLedger.write([event]);
    // What does not get through now goes up later, with the device's other work.
    uploadNow(event).catch(() => {});
    return event;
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
  pageLocal: auditLedger.page,

  /** What the next sales batch should take along, oldest first. */
  async listPending(limit = EVENTS_OF_A_BATCH): Promise<AuditEvent[]> {
    const events = (await auditTrail.read()).filter(waitsForUpload);
    return events.reverse().slice(0, Math.min(Math.max(limit, 1), EVENTS_OF_A_BATCH));
  },

  getPendingCount: async (): Promise<number> => (await auditTrail.read()).filter(waitsForUpload).length,

  async markSynced(ids: readonly string[]): Promise<void> {
    const accepted = new Set(ids);
    const changed = (await auditTrail.read())
      .filter(({ id, syncStatus }) => accepted.has(id) && syncStatus !== 'synced')
      .map((event): AuditEvent => ({ ...event, syncStatus: 'synced' }));
    if (changed.length === 0) return;
    await auditTrail.update((events) =>
      events.map((event) => (accepted.has(event.id) ? { ...event, syncStatus: 'synced' } : event)),
    );
    announce();
    await auditLedger.write(changed);
  },

  /** Takes back events that were only an example. Answers how many this device had. */
  async removeByIdPrefix(businessId: string, branchId: string, prefix: string): Promise<number> {
    // As everywhere, an empty prefix removes nothing.
    if (!prefix) return 0;
    const isMeant = (event: AuditEvent) =>
      event.businessId === businessId && event.branchId === branchId && event.id.startsWith(prefix);
    const removed = (await auditTrail.read()).filter(isMeant);
    if (removed.length > 0) {
      await auditTrail.update((events) => events.filter((event) => !isMeant(event)));
      announce();
    }
    await auditLedger.removeByIdPrefix(businessId, branchId, prefix).catch(() => {});
    await deleteCloudAuditEvents(businessId, branchId, prefix).catch(() => {});
    return removed.length;
  },

  /** Called without arguments after every change of this device's events. */
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

import { auditLedger } from '@/apps/korvel/offline/audit/auditLedger';
import { auditTrail } from '@/apps/korvel/offline/audit/auditTrail';
import type { AuditEvent } from '@/apps/korvel/offline/audit/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { createListUploader, type WaitingUpload } from '@/apps/korvel/offline/store/uploader';
import { mayUpload } from '@/apps/korvel/services/sync/mayUpload';
import { type OperationalOutbox, OUTBOX_ORDER } from '@/apps/korvel/services/sync/syncRegistry';
import { sendAuditEvents } from './auditCloud';
import { mutationAuditService, waitsForUpload } from './mutationAuditService';

interface WaitingEvent extends WaitingUpload {
  event: AuditEvent;
}

/** Of this run of the app: after a restart every event is tried again. */
const failures = new Map<string, Omit<WaitingEvent, 'event'>>();

const waitingInTrail = async ({ businessId, branchId }: BranchScope): Promise<AuditEvent[]> =>
  (await auditTrail.read()).filter(
    (event) => event.businessId === businessId && event.branchId === branchId && waitsForUpload(event),
  );

/**
 * What the cloud has yet to hear of the branch. The ledger has it from the first moment on and for good; the trail is
 * written a little later, and drops its oldest events when a shop has long been without a network.
 */
async function waitingEvents(scope: BranchScope): Promise<AuditEvent[]> {
  const { businessId, branchId } = scope;
  const page = (syncStatus: 'pending' | 'failed') =>
    auditLedger.page({ businessId, branchId, syncStatus, limit: 2000 });
  try {
    return [...(await page('pending')).rows, ...(await page('failed')).rows];
  } catch {
    return waitingInTrail(scope);
  }
}

/** Oldest first. */
async function load(scope: BranchScope): Promise<WaitingEvent[]> {
  return (await waitingEvents(scope))
    .filter(waitsForUpload)
    .sort((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt))
    .map((event) => ({ id: event.id, attempts: 0, ...failures.get(event.id), event }));
}

async function settle(before: readonly WaitingEvent[], after: readonly WaitingEvent[]) {
  const left = new Set(after.map(({ id }) => id));
  for (const { event: _event, ...failure } of after)
    if (failure.attempts > 0) failures.set(failure.id, failure);
  const sent = before.filter(({ id }) => !left.has(id)).map(({ event }) => event);
  if (sent.length === 0) return;
  for (const { id } of sent) failures.delete(id);
  await auditLedger.write(sent.map((event) => ({ ...event, syncStatus: 'synced' })));
  await mutationAuditService.markSynced(sent.map(({ id }) => id));
}

/** Sends up what did not get through when it was recorded. */
export const auditOutbox: OperationalOutbox = {
  name: 'audit',
  order: OUTBOX_ORDER.sales,
  // From memory: everything else that waits is counted with it, orders for the kitchen among them.
  async health(scope) {
    const waiting = await waitingInTrail(scope);
    const failed = waiting.find(({ id }) => failures.has(id));
    return { pendingCount: waiting.length, lastError: failed && failures.get(failed.id)?.lastError };
  },
  async upload(scope) {
    const { businessId, branchId } = scope;
    const before = await load(scope);
    if (before.length === 0) return undefined;
    const upload = createListUploader<WaitingEvent>(
      {
        name: `korvel.audit:${businessId}:${branchId}`,
        load: () => load(scope),
        async update(change) {
          const waiting = await load(scope);
          await settle(waiting, change(waiting));
        },
      },
      {
        isReady: () => mayUpload(businessId, [branchId]),
        upload: (batch) => sendAuditEvents(batch.map(({ event }) => event)),
        groupOf: () => '',
        failureText: 'The activity timeline has not reached the cloud.',
        batchSize: 100,
      },
    );
    await upload();
    const after = await load(scope);
    return {
      synced: Math.max(0, before.length - after.length),
      failed: after.filter(({ attempts }) => attempts > 0).length,
      error: after.find(({ lastError }) => lastError)?.lastError,
    };
  },
};

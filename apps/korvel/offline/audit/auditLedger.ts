import {
  businessModuleLedgerStore,
  type LedgerPage,
  type LedgerRecord,
} from '@/apps/korvel/offline/store/businessModuleLedgerStore';
import { ledgerScopeKey, type ProjectionScope } from '@/apps/korvel/offline/store/projectionScope';
import { inSlices } from '@/apps/korvel/offline/store/storeDatabase';
import { keyValueStore } from '@/platform/keyValueStore';
import { auditTrail } from './auditTrail';
import type { AuditEvent } from './records';

const COPIED_KEY = 'korvel.mutation_audit.normalized.v2';
const ROWS_OF_A_WRITE = 250;

const timelineOf = (businessId: string, branchId: string): ProjectionScope => ({
  module: 'core',
  businessId,
  branchId,
  dataset: 'timeline',
});

async function writeRows(events: readonly AuditEvent[]): Promise<void> {
  const timelines = new Map<string, { scope: ProjectionScope; rows: LedgerRecord[] }>();
  for (const event of events) {
    const scope = timelineOf(event.businessId, event.branchId);
    const timeline = timelines.get(ledgerScopeKey(scope)) ?? { scope, rows: [] };
    timeline.rows.push({ ...event, status: event.syncStatus, customerId: event.entityId });
    timelines.set(ledgerScopeKey(scope), timeline);
  }
  for (const { scope, rows } of timelines.values()) {
    for (const slice of inSlices(rows, ROWS_OF_A_WRITE)) await businessModuleLedgerStore.upsert(scope, slice);
  }
}

let copying: Promise<void> | undefined;

/** The events from before the ledger existed, and those that it could not take. */
async function copyTrail() {
  if ((await keyValueStore.getItem(COPIED_KEY)) === 'complete') return;
  await writeRows(await auditTrail.readForCertain());
  await keyValueStore.setItem(COPIED_KEY, 'complete');
}

/** Every event that this device has recorded, far beyond the newest ones of the trail. */
export const auditLedger = {
  /** Never fails: what the file does not take now is copied from the trail when the ledger is next read. */
  async write(events: readonly AuditEvent[]): Promise<void> {
    try {
      await writeRows(events);
    } catch {
      await keyValueStore.removeItem(COPIED_KEY).catch(() => undefined);
    }
  },

  async page(query: {
    businessId: string;
    branchId: string;
    limit?: number;
    after?: string | null;
    syncStatus?: AuditEvent['syncStatus'];
    entityId?: string;
  }): Promise<LedgerPage<AuditEvent>> {
    copying ??= copyTrail().finally(() => {
      copying = undefined;
    });
    await copying;
    const { businessId, branchId, limit, after, syncStatus, entityId } = query;
    return businessModuleLedgerStore.pageAfter<AuditEvent>(timelineOf(businessId, branchId), {
      limit,
      after,
      status: syncStatus,
      customerId: entityId,
    });
  },

  async removeByIdPrefix(businessId: string, branchId: string, prefix: string): Promise<void> {
    const scope = timelineOf(businessId, branchId);
    let after: string | null = null;
    do {
      const page: LedgerPage<AuditEvent> = await businessModuleLedgerStore.pageAfter(scope, {
        limit: 2000,
        after,
      });
      const ids = page.rows.map(({ id }) => id).filter((id) => id.startsWith(prefix));
      await businessModuleLedgerStore.remove(scope, ids);
      after = page.nextCursor;
    } while (after);
  },
};

import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { createOutbox, type OutboxEntry } from '@/apps/korvel/offline/store/outbox';
import { OUTBOX_ORDER } from '@/apps/korvel/services/cloud/syncRegistry';
import { sendAuditEvents } from './auditCloud';

const eventsOf = (entries: readonly OutboxEntry[], together?: Together) =>
  auditEvents.getMany(
    { businessId: entries[0]?.businessId ?? '' },
    entries.map(({ id }) => id),
    together,
  );

/** The events that the cloud has yet to hear of. */
export const auditOutbox = createOutbox({
  key: 'audit',
  order: OUTBOX_ORDER.sales,
  // An owner's monitoring phone only watches.
  isReady: async () => (await loadVerifiedKorvelSession())?.role !== 'owner_monitor',
  groupOf: () => '',
  async upload(entries) {
    await sendAuditEvents(await eventsOf(entries));
    return undefined;
  },
  async uploaded(entries, together) {
    const events = await eventsOf(
      entries.map(({ entry }) => entry),
      together,
    );
    await auditEvents.save(
      events.map((event) => ({ ...event, syncStatus: 'synced' })),
      together,
    );
  },
  failureText: 'The activity timeline has not reached the cloud.',
  batchSize: 100,
});

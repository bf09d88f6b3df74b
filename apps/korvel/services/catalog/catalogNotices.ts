/*
 * Builds notices from the product entries of the audit trail. `list` reads the newest entries of a
 * branch, `noticeOf` keeps price changes, archivings and deletions, and `inBursts` gets the
 * wording for several notices told as one. The counts stored by condensed entries are kept beside
 * the notices, by notice id, so that the wording can add them up.
 */
import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEvent } from '@/apps/korvel/offline/audit/types';
import {
  inBursts,
  type Notice,
  type NoticeSource,
  newestBy,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import { fillText } from '@/platform/values/filledText';

/**
 * Limits the entries that are read, not the notices: entries without news use up places too.
 */
const MOST = 80;

const GONE: Partial<Record<string, string>> = {
  product_archived: 'Product archived',
  variant_archived: 'Variant archived',
  catalog_deleted: 'Catalog deleted',
};

const isPrice = (field: string) => field === 'sellingPrice' || field === 'costPrice';

/**
 * The part of an entry's before and after that is used here. It must match what `noteChanges`
 * stores.
 */
interface Said {
  name?: string;
  value?: string;
  count?: number;
}

function noticeOf({ id, action, entityId, changedFields = [], createdAt, ...event }: AuditEvent) {
  const { value: previousValue } = (event.before ?? {}) as Said;
  const { name = '', value: newValue, count } = (event.after ?? {}) as Said;
  const gone = GONE[action];
  const isEdited = action === 'product_updated' || action === 'variant_updated';
  // An edit is news only if a selling or cost price is among its changed fields; a missing list
  // counts as empty.
  if (!gone && !(isEdited && changedFields.some(isPrice))) return undefined;
  const notice: Notice = {
    id: stableId(gone ? 'catalog-gone' : 'catalog-price', id),
    category: 'inventory',
    priority: gone ? 'warning' : 'info',
    title: gone ?? 'Price changed',
    message: name,
    relatedRoute: '/korvel/products',
    relatedEntityId: entityId,
    createdAt,
    details: { module: 'Inventory', previousValue, newValue },
    // Others have the product as it is by now, and no word of its change.
    isOfDevice: true,
    subject: count === undefined ? name : undefined,
  };
  return notice;
}

/** Tells of new prices, and of what customers no longer find. A new name or picture is no news. */
export const catalogNotices: NoticeSource = {
  for: ['products.manage', 'products.edit'],
  domains: ['notifications'],
  async list(branch) {
    const newest = newestBy('created_at', MOST);
    const changes = await auditEvents.find(branch, {
      ...newest,
      where: `category = 'product' AND ${newest.where}`,
    });
    // When a whole shop gets new prices, one entry tells of many.
    const counts = new Map<string, number>();
    const notices = changes.flatMap((change) => {
      const notice = noticeOf(change);
      // An entry without a count is about one record.
      if (notice) counts.set(notice.id, (change.after as Said).count ?? 1);
      return notice ?? [];
    });
    return inBursts(notices, (_, several) => {
      // Adds up records, not entries: condensed entries of 50 and 50 with a single edit give "101
      // prices changed".
      const count = several.reduce((sum, { id }) => sum + (counts.get(id) ?? 1), 0);
      return several[0]?.title === 'Price changed'
        ? fillText('{count} prices changed', { count })
        : fillText('{count} products archived or deleted', { count });
    });
  },
};

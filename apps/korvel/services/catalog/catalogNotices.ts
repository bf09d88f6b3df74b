import { catalogChanges } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogAuditRecord } from '@/apps/korvel/offline/catalog/records';
import {
  inBursts,
  type Notice,
  type NoticeSource,
  newestBy,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import { fillText, joined } from '@/platform/values/filledText';

const MOST = 80;

const GONE: Partial<Record<CatalogAuditRecord['action'], string>> = {
  product_archived: 'Product archived',
  variant_archived: 'Variant archived',
  catalog_deleted: 'Catalog deleted',
};

const isPrice = (field: string) => field === 'sellingPrice' || field === 'costPrice';

function noticeOf(change: CatalogAuditRecord): Notice | undefined {
  const { id, action, entityId, entityName, changedFields, previousValue, newValue, createdAt } = change;
  const gone = GONE[action];
  const isEdited = action === 'product_updated' || action === 'variant_updated';
  if (!gone && !(isEdited && changedFields.some(isPrice))) return undefined;
  return {
    id: stableId(gone ? 'catalog-gone' : 'catalog-price', id),
    category: 'inventory',
    priority: gone ? 'warning' : 'info',
    title: gone ?? 'Price changed',
    message: entityName,
    relatedRoute: '/korvel/products',
    relatedEntityId: entityId,
    createdAt,
    details: { module: 'Inventory', previousValue, newValue },
    subject: joined(entityName),
  };
}

/** What customers pay, and what they no longer find. A new name or picture is no news. */
export const catalogNotices: NoticeSource = {
  for: ['products.manage', 'products.edit'],
  domains: ['notifications'],
  async list(branch) {
    const changes = await catalogChanges.find(branch, newestBy('created_at', MOST));
    return inBursts(
      changes.flatMap((change) => noticeOf(change) ?? []),
      (count, [first]) =>
        first?.title === 'Price changed'
          ? fillText('{count} prices changed', { count })
          : fillText('{count} products archived or deleted', { count }),
    );
  },
};

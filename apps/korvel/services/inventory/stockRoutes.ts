import type { Notice } from '@/apps/korvel/offline/notifications/notice';

const STOCK = '/korvel/inventory?tab=stock';

/** A notice of one item opens that one; one of several opens the list. */
export const withStockRoute = (notice: Notice): Notice => ({
  ...notice,
  relatedRoute: notice.relatedEntityId ? `${STOCK}&item=${notice.relatedEntityId}` : STOCK,
});

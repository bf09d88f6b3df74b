import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';

/** The first view of a counter that sells and quotes. */
export type PrimaryView = 'sale' | 'quotation';

const PREFIX = 'plenbo.pos.primary-view.v1:';

export const primaryView = createJsonStoreFamily<PrimaryView>({
  prefix: PREFIX,
  keyOf: (businessId, branchId) => `${PREFIX}${businessId}:${branchId}`,
  defaults: () => 'quotation',
  normalize: (stored) => (stored === 'sale' ? 'sale' : 'quotation'),
  owner: 'installation',
});

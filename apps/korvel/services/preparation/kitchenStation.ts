import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';

const PREFIX = 'korvel.kitchenStation.v1:';

/**
 * Whose part of the orders this display shows; empty for all. A bar's screen that forgot it after a power cut had its bartender
 * call out what nobody had cooked.
 */
export const kitchenStation = createJsonStoreFamily<string>({
  prefix: PREFIX,
  keyOf: (businessId, branchId) => `${PREFIX}${businessId}:${branchId}`,
  defaults: () => '',
  normalize: (stored) => (typeof stored === 'string' ? stored : ''),
  owner: 'installation',
});

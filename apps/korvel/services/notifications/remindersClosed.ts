import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';

const PREFIX = 'korvel.home.reminders-closed.v1:';

/** The business day for which somebody has put the reminders of a branch aside. */
export const remindersClosedOn = createJsonStoreFamily<string>({
  prefix: PREFIX,
  keyOf: (businessId, branchId) => `${PREFIX}${businessId}:${branchId}`,
  defaults: () => '',
  rebuildable: true,
});

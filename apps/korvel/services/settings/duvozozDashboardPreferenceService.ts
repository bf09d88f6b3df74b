import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { STORE_RIGHTS } from './settingsRights';

const PREFIX = 'korvel.duvozoz.dashboard.quick-links.v1:';

const choices = createJsonStoreFamily<'visible' | 'hidden'>({
  prefix: PREFIX,
  keyOf: (businessId, branchId) => `${PREFIX}${businessId}:${branchId}`,
  defaults: () => 'visible',
  normalize: (stored) => (stored === 'hidden' ? 'hidden' : 'visible'),
});

/** Whether Home ends with the shortcuts to new papers, in a branch. */
export const duvozozDashboardPreferenceService = {
  get: async (businessId: string, branchId: string): Promise<boolean> =>
    (await choices.of(businessId, branchId).load()) !== 'hidden',

  async set(businessId: string, branchId: string, visible: boolean): Promise<boolean> {
    await requireRight(...STORE_RIGHTS);
    await choices.of(businessId, branchId).save(visible ? 'visible' : 'hidden');
    return visible;
  },

  subscribe: (businessId: string, branchId: string, listener: () => void): (() => void) =>
    choices.of(businessId, branchId).subscribe(listener),
};

import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { STORE_RIGHTS } from './settingsRights';
import { quickLinkChoices } from './settingsStores';

/** Whether Home ends with the shortcuts to new papers, in a branch. */
export const duvozozDashboardPreferenceService = {
  get: async (businessId: string, branchId: string): Promise<boolean> =>
    (await quickLinkChoices.of(businessId, branchId).load()) !== 'hidden',

  /** Answers without waiting; undefined before it was read. */
  peek(businessId: string, branchId: string): boolean | undefined {
    const choice = quickLinkChoices.of(businessId, branchId).peek();
    return choice === undefined ? undefined : choice !== 'hidden';
  },

  async set(businessId: string, branchId: string, visible: boolean): Promise<boolean> {
    await requireRight(...STORE_RIGHTS);
    await quickLinkChoices.of(businessId, branchId).save(visible ? 'visible' : 'hidden');
    return visible;
  },

  subscribe: (businessId: string, branchId: string, listener: () => void): (() => void) =>
    quickLinkChoices.of(businessId, branchId).subscribe(listener),
};

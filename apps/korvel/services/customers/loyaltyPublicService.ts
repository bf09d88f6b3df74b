import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { keyValueStore } from '@/platform/keyValueStore';

const LAST_LAUNCH_KEY = 'korvel:loyalty:last-public-launch:v1';

// Stand-in: the pass itself, its points and its rewards come with the customers' screens.
export const loyaltyPublicService = {
  /** The customer's pass that this web app was installed for. */
  async getRememberedPublicPassLaunch(): Promise<string | null> {
    const token = await keyValueStore.getItem(LAST_LAUNCH_KEY).catch(() => null);
    return isCloudUuid(token) ? token : null;
  },
};

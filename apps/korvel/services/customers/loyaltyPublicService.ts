import { passNumberOf } from '@/apps/korvel/offline/customers/cardNumber';
import { customerPasses } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { CustomerPass } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';

const LAST_LAUNCH_KEY = 'korvel:loyalty:last-public-launch:v1';

/** A customer's own page: whoever holds its link sees that customer's card, and nothing else. */
export const loyaltyPublicService = {
  /** Null where the app knows no address on the web. */
  buildUrl: (token: string): string | null =>
    KORVEL_WEB_APP_URL && `${KORVEL_WEB_APP_URL}/loyalty-check?pass=${encodeURIComponent(token)}`,

  cardNumber(token: string): string {
    const letters = passNumberOf(token);
    return `ZDR-${letters.slice(0, 4)}-${letters.slice(4, 8)}-${letters.slice(8)}`;
  },

  async getPass(
    { businessId, branchId }: BranchScope,
    customerId: string,
  ): Promise<CustomerPass | undefined> {
    const query = { where: 'customer = ?', params: [customerId], order: 'updated_at', limit: 1 };
    return (await customerPasses.find({ businessId, branchId }, query))[0];
  },

  /** The customer's pass in this branch, made when there is none. Its link works once this device was online. */
  async ensurePass(branch: BranchScope, customerId: string): Promise<CustomerPass> {
    const known = await loyaltyPublicService.getPass(branch, customerId);
    if (known) return known;
    await requireRight('loyalty.manage', 'membership.manage', 'pos.use');
    const { businessId, branchId } = branch;
    const createdAt = new Date().toISOString();
    const pass: CustomerPass = {
      id: namedUuid('customer pass', branchId, customerId),
      businessId,
      branchId,
      customerId,
      publicToken: newUuid(),
      createdAt,
      updatedAt: createdAt,
    };
    const [saved = pass] = await customerPasses.save([pass]);
    requestOperationalSync('loyalty');
    return saved;
  },

  /**
   * Replaces a link that has got into other hands: the old one leads nowhere as soon as this device was
   * online.
   */
  async replacePass({ businessId, branchId }: BranchScope, customerId: string): Promise<CustomerPass> {
    await requireRight('customers.delete');
    const createdAt = new Date().toISOString();
    const pass: CustomerPass = {
      id: newUuid(),
      businessId,
      branchId,
      customerId,
      publicToken: newUuid(),
      createdAt,
      updatedAt: createdAt,
    };
    const branch = { businessId, branchId };
    const saved = await writeTogether(async (together) => {
      const query = { where: 'customer = ?', params: [customerId] };
      const old = await customerPasses.find(branch, query, together);
      await customerPasses.remove(
        branch,
        old.map(({ id }) => id),
        together,
      );
      return (await customerPasses.save([pass], together))[0] ?? pass;
    });
    requestOperationalSync('loyalty');
    return saved;
  },

  /** The customer's pass that this web app was installed for. */
  async getRememberedPublicPassLaunch(): Promise<string | null> {
    const token = await keyValueStore.getItem(LAST_LAUNCH_KEY).catch(() => null);
    return isCloudUuid(token) ? token : null;
  },
};

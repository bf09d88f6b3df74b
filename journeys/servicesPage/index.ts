import { loadVerticalPosCache, updateVerticalPosCache } from '@/apps/korvel/offline/sync/verticalPosCache';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import {
  type BusinessProfilePatch,
  getBusinessProfile,
  saveBusinessProfile,
} from '@/apps/korvel/services/workspace/businessProfile';
import { openCloud } from '@/platform/openCloud';

async function whereSignedIn() {
  const session = await getKorvelSession();
  if (!session) throw new Error('Nobody is signed in here.');
  return session;
}

/** What is done at a till, without its screens. */
const till = {
  session: getKorvelSession,

  async takeOrders(ids: string[]) {
    const { businessId, branchId } = await whereSignedIn();
    for (const id of ids) {
      await updateVerticalPosCache(businessId, (current) => ({
        ...current,
        orders: [...current.orders, { id, branchId, revision: 1, status: 'open', lines: [] }],
      }));
    }
  },

  async orders() {
    const { orders } = await loadVerticalPosCache((await whereSignedIn()).businessId);
    return orders.map((order) => order.id ?? '').sort();
  },

  async waitingForUpload() {
    return (await loadVerticalPosCache((await whereSignedIn()).businessId)).syncQueue.length;
  },

  async saveSettings(patch: BusinessProfilePatch) {
    const actor = await whereSignedIn();
    await saveBusinessProfile({ ...patch, businessId: actor.businessId }, { actor });
  },

  /** What an owner's list of employees will ask the cloud for. */
  async changeAccess(action: 'generate' | 'revoke', employee: { email: string; fullName: string }) {
    const { businessId, branchId } = await whereSignedIn();
    const localInvitationId = employee.email;
    const body = { ...employee, action, businessId, branchId, localInvitationId, role: 'cashier' };
    const answer = await (await openCloud())?.functions.invoke('korvel-employee-invitations', { body });
    if (!answer || answer.error) throw answer?.error ?? new Error('There is no cloud here.');
    return answer.data;
  },

  async settings() {
    return getBusinessProfile((await whereSignedIn()).businessId);
  },
};

export type Till = typeof till;

// What the stories reach from outside the page.
Object.assign(globalThis, { till });

/*
 * Puts a till without screens on the page's global object, where stories call it through
 * `evaluate`. Its methods work on the app's own stores and services and, apart from `session`,
 * take the business from whoever is signed in, so somebody must have signed in first in the same
 * browser.
 */
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { openOrder } from '@/apps/korvel/services/orders/changeOrder';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import {
  type BusinessProfilePatch,
  getBusinessProfile,
  saveBusinessProfile,
} from '@/apps/korvel/services/workspace/businessProfile';
import { openCloud } from '@/platform/cloud/openCloud';

async function whereSignedIn() {
  const session = await getKorvelSession();
  if (!session) throw new Error('Nobody is signed in here.');
  return session;
}

/** Does what people do at a till, without its screens. */
const till = {
  session: getKorvelSession,

  /** Opens orders by their numbers, whatever these look like. */
  async takeOrders(numbers: string[]) {
    const { businessId, branchId } = await whereSignedIn();
    for (const number of numbers) {
      await openOrder({ businessId, branchId, kind: 'bill', vertical: 'cafe', number }, () => ({}));
    }
  },

  async orders() {
    const { businessId, branchId } = await whereSignedIn();
    // Sorted as text, so "10" comes before "2"; an expected list must be in that order too.
    return (await orders.find({ businessId, branchId })).map(({ number }) => number).sort();
  },

  async saveSettings(patch: BusinessProfilePatch) {
    const actor = await whereSignedIn();
    // The signed-in business comes after the patch, so it wins over any `businessId` in there.
    await saveBusinessProfile({ ...patch, businessId: actor.businessId }, { actor });
  },

  /** Asks the cloud what an owner's list of employees will ask it. */
  async changeAccess(action: 'generate' | 'revoke', employee: { email: string; fullName: string }) {
    const { businessId, branchId } = await whereSignedIn();
    // The email doubles as the invitation's id, so `revoke` names the same invitation that
    // `generate` did for that address.
    const localInvitationId = employee.email;
    const body = { ...employee, action, businessId, branchId, localInvitationId, role: 'cashier' };
    const answer = await (await openCloud())?.functions.invoke('korvel-employee-invitations', { body });
    // `invoke` hands a failure back in its answer instead of throwing it, so it is thrown here and
    // fails the story's `evaluate`. Without a cloud there is no answer at all.
    if (!answer || answer.error) throw answer?.error ?? new Error('There is no cloud here.');
    return answer.data;
  },

  async settings() {
    return getBusinessProfile((await whereSignedIn()).businessId);
  },
};

/**
 * Derived from the object, so stories that declare the global `till` are checked against its real
 * methods.
 */
export type Till = typeof till;

// The stories reach these from outside the page.
Object.assign(globalThis, { till });

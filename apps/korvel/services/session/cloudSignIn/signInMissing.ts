import { tillKeyOf } from '@/apps/korvel/offline/devices/tillKeys';
import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import {
  hasMatchingSupabaseKorvelSession,
  isCloudKorvelSession,
  mayWorkByTill,
  tillOf,
} from '@/apps/korvel/services/cloud/cloudSession';
import { isAccountOnItsWay } from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import { hasTypedPin, lastTillStanding } from '@/apps/korvel/services/session/till/tillSignIn';
import { readStoredAuthSession, readStoredAuthUserId } from '@/platform/cloud/storedAuthSession';

export type MissingSignIn =
  /** The cloud has forgotten the one that they had, or their new account waits for the password. */
  | 'own'
  /** Staff with a quick PIN work by that of the till, which only the owner gives it. */
  | 'till'
  /** The owner has taken it away. */
  | 'disconnected'
  /** The cloud has not seen their PIN: it takes what they sell, and tells nothing. */
  | 'pin'
  /** So it is where whoever gave the till its sign-in has left the business. */
  | 'paused'
  /** The branch is no more: they serve the customer who stands there. */
  | 'closed';

async function hasAccount({ userId }: KorvelSession): Promise<boolean> {
  const { employees } = await loadEmployeeCache();
  return employees.every(({ id }) => id !== userId);
}

/** Why what somebody does here stays on this device; undefined when it does not, or not for want of a sign-in. */
export async function findMissingSignIn(): Promise<MissingSignIn | undefined> {
  const session = await loadVerifiedKorvelSession();
  if (!isCloudKorvelSession(session)) return undefined;
  if (await hasMatchingSupabaseKorvelSession(session)) {
    const standing = tillOf((await readStoredAuthSession())?.user) && lastTillStanding();
    if (standing === 'paused' || standing === 'closed') return standing;
    if (standing === 'unproved' && !(await hasTypedPin(session))) return 'pin';
    // A till sends what a manager sells, and nothing that only managers do.
    const isLeftToTill = (await readStoredAuthUserId()) !== session.userId;
    const isMissed = isLeftToTill && session.role === 'branch_sales_manager' && session.email;
    return isMissed && (await hasAccount(session)) ? 'own' : undefined;
  }
  const till = mayWorkByTill(session) ? await tillKeyOf(session) : undefined;
  if (till) return till.isDisconnected ? 'disconnected' : undefined;
  if (mayWorkByTill(session) && !(await hasAccount(session))) return 'till';
  // Without an e-mail, nobody can be asked to log in either.
  return session.email && !(await isAccountOnItsWay(session.email)) ? 'own' : undefined;
}

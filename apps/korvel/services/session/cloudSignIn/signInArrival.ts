import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { closeToOthers } from '@/apps/korvel/services/session/accounts/addOwnerLogin';
import type { ExpectedWorkspace } from '@/apps/korvel/services/session/accounts/workspaceReconnect';
import {
  type PostAuthDestination,
  resolvePostAuthDestination,
  routeOfDestination,
} from '@/apps/korvel/services/session/launch/postAuthDestination';
import { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';
import {
  loadPendingLocalAccount,
  syncPendingLocalAccount,
} from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import type { AuthUser } from './cloudAuthService';
import type { AcceptedInvitation } from './invitationAnswer';

/** An owner who set up a business without a network, or before their e-mail was confirmed, has it in the cloud from now on. */
export async function finishWaitingWorkspace(email: string, expected?: ExpectedWorkspace): Promise<void> {
  const pending = await loadPendingLocalAccount(email);
  const isMeant =
    !expected ||
    (pending?.localBusinessId === expected.businessId && pending.businessType === expected.businessVertical);
  if (pending && isMeant) await syncPendingLocalAccount().catch(() => undefined);
}

/**
 * Answers where a user goes who has just signed in, after an invitation that waited for them has let them in.
 */
export async function resolveArrival(
  user: Pick<AuthUser, 'id' | 'email'>,
  invitation: AcceptedInvitation | null,
): Promise<PostAuthDestination> {
  const { accepted, businessId, branchId } = invitation ?? {};
  const joined = accepted && businessId && branchId ? { businessId, branchId } : undefined;
  const email = tidyEmail(user.email ?? '');
  await finishWaitingWorkspace(email);
  if (email) await closeToOthers(user.id, email).catch(() => undefined);
  const destination = await resolvePostAuthDestination(user.id, user.email ?? '', joined);
  if (destination.type === 'no_account' && destination.unconfirmed) {
    throw new Error('Your workspace could not be looked up. Check the connection and try again.');
  }
  return destination;
}

/** The page on which a sign-in ends that was not about a page of its own. */
export async function routeOfArrival(destination: PostAuthDestination): Promise<string> {
  const role = destination.type === 'dashboard' ? (await loadVerifiedKorvelSession())?.role : undefined;
  // Somebody who only watches the business has no dashboard.
  return role === 'owner_monitor' ? getKorvelLandingRoute(role) : routeOfDestination(destination);
}

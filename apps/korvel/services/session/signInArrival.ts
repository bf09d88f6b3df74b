import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import {
  loadPendingLocalAccount,
  syncPendingLocalAccount,
} from '@/apps/korvel/services/workspace/ownerWorkspaceCreation';
import { withinTime } from '@/apps/korvel/services/workspace/withinTime';
import { openCloud } from '@/platform/openCloud';
import { closeToOthers } from './addOwnerLogin';
import type { AuthUser } from './cloudAuthService';
import { getKorvelLandingRoute } from './permissionTable';
import {
  type PostAuthDestination,
  resolvePostAuthDestination,
  routeOfDestination,
} from './postAuthDestination';
import { loadVerifiedKorvelSession } from './verifiedSession';
import type { ExpectedWorkspace } from './workspaceReconnect';

/** What the cloud answers to somebody who accepts an invitation to work with an account of their own. */
export interface AcceptedInvitation {
  accepted: boolean;
  workspaceApp?: string;
  businessId?: string;
  branchId?: string;
}

const ACCEPT_MS = 10_000;

/** Accepts the invitation that waits for whoever is signed in to the cloud; null when it did not answer. */
export async function acceptCloudInvitation(): Promise<AcceptedInvitation | null> {
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return null;
  const call = cloud.functions.invoke<AcceptedInvitation>('korvel-employee-invitations', {
    body: { action: 'accept' },
  });
  const { data, error } = await withinTime(call, ACCEPT_MS, 'invitation_late').catch((failure: unknown) => ({
    data: null,
    error: failure,
  }));
  return error ? null : data;
}

/** An owner who set up a business without a network, or before their e-mail was confirmed, has it in the cloud from now on. */
export async function finishWaitingWorkspace(email: string, expected?: ExpectedWorkspace): Promise<void> {
  const pending = await loadPendingLocalAccount(email);
  const isMeant =
    !expected ||
    (pending?.localBusinessId === expected.businessId && pending.businessType === expected.businessVertical);
  if (pending && isMeant) await syncPendingLocalAccount().catch(() => undefined);
}

/** Where a user goes who has just signed in, after an invitation that waited for them has let them in. */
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
  // Whoever only watches the business has no dashboard.
  return role === 'owner_monitor' ? getKorvelLandingRoute(role) : routeOfDestination(destination);
}

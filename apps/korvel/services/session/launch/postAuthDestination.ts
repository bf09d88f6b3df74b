import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { SelectedBusinessBranch } from '@/apps/korvel/offline/workspace/types';
import { listBusinessInvitations } from '@/apps/korvel/services/session/accounts/localAccounts';
import { enterMembership } from '@/apps/korvel/services/session/accounts/membership';
import {
  clearPendingOwnerSignup,
  loadPendingOwnerSignup,
} from '@/apps/korvel/services/session/cloudSignIn/pendingOwnerSignup';
import { saveSignupSettings } from '@/apps/korvel/services/session/setup/signupSettings';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { keyValueStore } from '@/platform/storage/keyValueStore';

export interface PendingInvite {
  type: 'invite';
  invitationId: string;
  email: string;
  businessId: string;
  branchId: string;
  role: KorvelRole;
}

/** The places to which somebody goes who has just signed in to the cloud. */
export type PostAuthDestination =
  | { type: 'dashboard' }
  | { type: 'provisioning' }
  | PendingInvite
  /** "unconfirmed" when the cloud could not be asked: they may well have a workspace. */
  | { type: 'no_account'; email: string; unconfirmed?: true };

const EMPLOYEE_INVITATIONS_KEY = 'korvel.employeeInvitations.cache.v1';

const tidyEmail = (email: string) => email.trim().toLowerCase();

const isWaitingFor = (address: string) => (invitation: { email: string; status: string }) =>
  invitation.status === 'pending' && tidyEmail(invitation.email) === address;

async function findLocalInvite(address: string): Promise<PendingInvite | undefined> {
  const found = (await listBusinessInvitations()).find(isWaitingFor(address));
  if (!found) return undefined;
  const { invitationId, businessId, branchIds, role } = found;
  return { type: 'invite', invitationId, email: address, businessId, branchId: branchIds[0] ?? '', role };
}

interface CachedInvitation {
  id: string;
  email: string;
  status: string;
  businessId: string;
  branchId: string;
  role: KorvelRole;
}

async function findEmployeeInvite(address: string): Promise<PendingInvite | undefined> {
  const text = await keyValueStore.getItem(EMPLOYEE_INVITATIONS_KEY);
  const found = (JSON.parse(text ?? '[]') as CachedInvitation[]).find(isWaitingFor(address));
  if (!found) return undefined;
  const { id: invitationId, businessId, branchId, role } = found;
  return { type: 'invite', invitationId, email: address, businessId, branchId, role };
}

/** A list that cannot be read holds no invitation. */
async function findPendingInvite(email: string): Promise<PendingInvite | undefined> {
  const address = tidyEmail(email);
  return (
    (await findLocalInvite(address).catch(() => undefined)) ??
    (await findEmployeeInvite(address).catch(() => undefined))
  );
}

/**
 * Answers where a user goes after the sign-in, and signs them in to the workspace that they belong to. One
 * that they were just let into goes before the others.
 */
export async function resolvePostAuthDestination(
  userId: string,
  email: string,
  joined?: Pick<SelectedBusinessBranch, 'businessId' | 'branchId'>,
): Promise<PostAuthDestination> {
  let unconfirmed = false;
  if (isSupabaseConfigured) {
    try {
      const session = await enterMembership({ userId, email }, joined);
      if (session) {
        // They may have left the page that made their business before it had all that they typed.
        const signup = await loadPendingOwnerSignup();
        const isNew = signup?.workspaceIds?.businessId === session.businessId;
        if (signup && isNew) await saveSignupSettings(signup, session).catch(() => {});
        await clearPendingOwnerSignup();
        return { type: 'dashboard' };
      }
    } catch {
      unconfirmed = true;
    }
  }
  if (await loadPendingOwnerSignup()) return { type: 'provisioning' };
  const invite = email ? await findPendingInvite(email) : undefined;
  return invite ?? { type: 'no_account', email, ...(unconfirmed && { unconfirmed }) };
}

export function routeOfDestination(destination: PostAuthDestination): string {
  switch (destination.type) {
    case 'dashboard':
      return '/korvel/dashboard';
    case 'provisioning':
      return '/korvel/provisioning';
    case 'invite': {
      const { type: _, ...invite } = destination;
      return `/korvel/accept-invitation?${queryOf(invite)}`;
    }
    case 'no_account':
      return `/korvel/no-account?${queryOf({ email: destination.email })}`;
  }
}

const queryOf = (parameters: Record<string, string>) =>
  Object.entries(parameters)
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    .join('&');

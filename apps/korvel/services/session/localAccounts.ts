/*
 * Gives the shape of an invitation, two errors for logins that are turned away, and a set of
 * account functions with fixed answers. The functions read and write no storage and share no
 * state, so no call changes what a later one answers. They are asynchronous all the same, and
 * callers have to await them.
 */
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { OwnerBusinessRecord } from '@/apps/korvel/offline/workspace/records';

export interface LocalInvitation {
  invitationId: string;
  email: string;
  businessId: string;
  /**
   * Holds several branches, unlike an invitation in a route, which names one.
   */
  branchIds: string[];
  role: KorvelRole;
  status: 'pending' | 'accepted' | 'revoked';
  createdAt: string;
  acceptedAt?: string;
}

/**
 * Keeps the status beside the message, so that a caller can tell the cases apart without reading
 * the text. "suspended" gives "This account is suspended. Please contact the owner."; a status
 * other than the two named below gives the general sentence.
 */
export class KorvelAuthBlockedError extends Error {
  override name = 'KorvelAuthBlockedError';
  constructor(readonly status: string) {
    super(
      status === 'suspended' || status === 'terminated'
        ? `This account is ${status}. Please contact the owner.`
        : 'This account cannot sign in yet.',
    );
  }
}

export type LoginAccessReason =
  'no_business' | 'no_branch' | 'local_owner_role' | 'local_owner_password' | 'local_owner_not_found';

/**
 * The Record type demands a text for each reason: a reason added to the union does not compile
 * until it has its message here.
 */
const accessMessages: Readonly<Record<LoginAccessReason, string>> = {
  no_business: 'No business is assigned to this account.',
  no_branch: 'No branch is assigned to this account.',
  local_owner_role: 'Local owner accounts open with the Owner role.',
  local_owner_password: 'Email or password is incorrect.',
  local_owner_not_found: 'No saved local owner account was found on this device.',
};

/**
 * The reason is for code to branch on, the message for people to read. Both come from one
 * argument, so they cannot disagree.
 */
export class KorvelLoginAccessError extends Error {
  override name = 'KorvelLoginAccessError';
  constructor(readonly reason: LoginAccessReason) {
    super(accessMessages[reason]);
  }
}

export async function assertKorvelAccountAllowed(
  _email: string,
  _metadata?: Readonly<Record<string, unknown>>,
): Promise<void> {}

/**
 * The answer is the same with an email, with an unknown one or with none.
 */
export async function getLocalAccountStatus(_email?: string): Promise<string> {
  return 'active';
}

export async function setLocalAccountStatus(_email: string, _status: string): Promise<void> {}

export async function getRememberMePreference(): Promise<boolean> {
  return true;
}

export async function setRememberMePreference(_enabled: boolean): Promise<void> {}

export async function requestKorvelPasswordReset(_email: string): Promise<unknown> {
  return undefined;
}

export async function resetKorvelPassword(_password: string): Promise<unknown> {
  return undefined;
}

export async function resendKorvelEmailVerification(_email: string): Promise<unknown> {
  return undefined;
}

/**
 * Hands the input back as a pending invitation. It is not added to any list, so
 * listBusinessInvitations answers the same afterwards.
 */
export async function queueBusinessInvitation(
  input: Pick<LocalInvitation, 'email' | 'businessId' | 'branchIds' | 'role'>,
): Promise<LocalInvitation> {
  return { ...input, invitationId: '', status: 'pending', createdAt: '' };
}

export async function acceptBusinessInvitation(
  _invitationId: string,
  _email: string,
): Promise<LocalInvitation> {
  // Because the function is async, this reaches the caller as a rejected promise and not as an
  // error at the call itself.
  throw new Error('Invitation was not found on this device.');
}

/**
 * False for whatever id is given, without an error, unlike accepting one.
 */
export async function revokeBusinessInvitation(_invitationId: string): Promise<boolean> {
  return false;
}

export async function listBusinessInvitations(): Promise<LocalInvitation[]> {
  return [];
}

/**
 * The return type is null alone, so the compiler lets no caller treat the answer as a session.
 */
export async function getLocalOwnerSession(_business: OwnerBusinessRecord | null): Promise<null> {
  return null;
}

export async function clearLocalOwnerSession(): Promise<void> {}

import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { ownFilesOf } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import {
  type AuthUser,
  resendSignupVerification,
  sendPasswordReset,
  updateCurrentUserPassword,
} from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { readCloudAccountStatus } from './accountStanding';

export interface LocalInvitation {
  invitationId: string;
  email: string;
  businessId: string;
  branchIds: string[];
  role: KorvelRole;
  status: 'pending' | 'accepted' | 'revoked';
  createdAt: string;
  acceptedAt?: string;
}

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

const accessMessages: Readonly<Record<LoginAccessReason, string>> = {
  no_business: 'No business is assigned to this account.',
  no_branch: 'No branch is assigned to this account.',
  local_owner_role: 'Local owner accounts open with the Owner role.',
  local_owner_password: 'Email or password is incorrect.',
  local_owner_not_found: 'No saved local owner account was found on this device.',
};

export class KorvelLoginAccessError extends Error {
  override name = 'KorvelLoginAccessError';
  constructor(readonly reason: LoginAccessReason) {
    super(accessMessages[reason]);
  }
}

/** An employee in one of these no longer works here. */
const closedStatuses: ReadonlySet<string> = new Set(['suspended', 'inactive', 'resigned', 'terminated']);

const accountStatuses = createJsonStore<Record<string, string>>({
  key: 'korvel.auth.accountStatus.v1',
  defaults: () => ({}),
  owner: 'installation',
  normalize: (stored) =>
    typeof stored === 'object' && !Array.isArray(stored) ? (stored as Record<string, string>) : {},
});

/** E-mail → when the device learnt the status. */
const accountStatusTimes = createJsonStore<Record<string, string>>({
  key: 'korvel.auth.accountStatusTimes.v1',
  defaults: () => ({}),
  owner: 'installation',
});

/** Newest first. */
const invitations = createJsonStore<LocalInvitation[]>({
  key: 'korvel.auth.invitations.v1',
  defaults: () => [],
  owner: 'installation',
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

const rememberMe = createJsonStore<{ enabled: boolean; updatedAt?: string; email?: string }>({
  key: 'korvel.auth.rememberMe.v1',
  defaults: () => ({ enabled: true }),
  owner: 'installation',
});

const LOCAL_OWNER_SESSION_KEY = 'korvel.auth.localOwnerSession.v1';

function refuseBlocked(status: string): void {
  if (status === 'suspended' || status === 'terminated') throw new KorvelAuthBlockedError(status);
}

function refuseClosed(status: string): void {
  if (closedStatuses.has(status)) refuseBlocked(status === 'suspended' ? status : 'terminated');
}

/**
 * Refuses somebody who is blocked and has just signed in to the cloud, whose word on the account counts
 * before the device's. The device learns it: somebody who was suspended here may have been let in again
 * since.
 */
export async function assertKorvelAccountAllowed(
  email: string,
  metadata?: Readonly<Record<string, unknown>>,
): Promise<void> {
  const status = metadata?.korvelAccountStatus ?? metadata?.accountStatus ?? metadata?.employeeStatus;
  if (typeof status === 'string') return refuseBlocked(status);
  const standing = await readCloudAccountStatus(email).catch(() => undefined);
  if (standing) await setLocalAccountStatus(email, standing);
  refuseBlocked(standing ?? (await getLocalAccountStatus(email)));
}

type KnownAccount = Pick<KorvelSession, 'userId' | 'email' | 'businessId' | 'role'>;

async function employeeRecordsOf(account: KnownAccount): Promise<Employee[]> {
  const { employees } = await loadEmployeeCache();
  return ownFilesOf(
    account,
    employees.filter(({ businessId }) => businessId === account.businessId),
  );
}

/**
 * Refuses somebody who is blocked at every way in that does not ask the cloud: the offline login and the
 * staff's quick PIN. The account's own status counts, and that of the employee who holds it.
 */
export async function assertKnownAccountAllowed(account: KnownAccount): Promise<void> {
  const email = tidyEmail(account.email ?? '');
  const records = await employeeRecordsOf(account);
  const times = await accountStatusTimes.load();
  // Staff with a quick PIN may have no e-mail.
  for (const name of [email, account.userId]) {
    const learntAt = Date.parse(times[name] ?? '');
    const wasLetInAgain = records.some(
      ({ status, updatedAt }) => !closedStatuses.has(status) && Date.parse(updatedAt) > learntAt,
    );
    if (!wasLetInAgain) refuseClosed(await getLocalAccountStatus(name));
  }
  if (ownsBusiness(account.role)) return;
  // Who left one branch may still work in another.
  const [first] = records;
  if (first && records.every(({ status }) => closedStatuses.has(status))) refuseClosed(first.status);
}

/** Whether somebody was let go, as far as this device knows. */
export const isLetGo = (account: KnownAccount): Promise<boolean> =>
  assertKnownAccountAllowed(account).then(
    () => false,
    (refusal: unknown) => refusal instanceof KorvelAuthBlockedError,
  );

export async function getLocalAccountStatus(email?: string): Promise<string> {
  const key = tidyEmail(email ?? '');
  const statuses = key ? await accountStatuses.load() : {};
  return (Object.hasOwn(statuses, key) && statuses[key]) || 'active';
}

export async function setLocalAccountStatus(email: string, status: string): Promise<void> {
  const key = tidyEmail(email);
  await accountStatusTimes.update((times) => ({ ...times, [key]: new Date().toISOString() }));
  await accountStatuses.update((statuses) => ({ ...statuses, [key]: status }));
}

export async function getRememberMePreference(): Promise<boolean> {
  return (await rememberMe.load()).enabled === true;
}

/** The e-mail is what the login page then fills in. */
export async function setRememberMePreference(enabled: boolean, email?: string): Promise<void> {
  const remembered = enabled && email ? { email: tidyEmail(email) } : null;
  await rememberMe.save({ enabled, updatedAt: new Date().toISOString(), ...remembered });
}

export async function getRememberedEmail(): Promise<string> {
  const { enabled, email = '' } = await rememberMe.load();
  return enabled ? email : '';
}

function requireEmail(email: string): string {
  const address = tidyEmail(email);
  if (!address) throw new Error('Enter your email.');
  return address;
}

export async function requestKorvelPasswordReset(email: string): Promise<unknown> {
  return sendPasswordReset(requireEmail(email));
}

export async function resetKorvelPassword(password: string): Promise<AuthUser> {
  if (password.length < 8) throw new Error('Password must be at least 8 characters.');
  return updateCurrentUserPassword(password);
}

export async function resendKorvelEmailVerification(email: string): Promise<unknown> {
  return resendSignupVerification(requireEmail(email));
}

/** Two invitations of the same millisecond are still two. */
function newInvitationId(taken: readonly LocalInvitation[]): string {
  for (let time = Date.now(); ; time += 1) {
    const id = `invite-${time.toString(36)}`;
    if (!taken.some(({ invitationId }) => invitationId === id)) return id;
  }
}

export async function queueBusinessInvitation(
  input: Pick<LocalInvitation, 'email' | 'businessId' | 'branchIds' | 'role'>,
): Promise<LocalInvitation> {
  const [queued] = await invitations.update((list) => [
    {
      ...input,
      invitationId: newInvitationId(list),
      email: tidyEmail(input.email),
      status: 'pending',
      createdAt: new Date().toISOString(),
    },
    ...list,
  ]);
  return queued as LocalInvitation;
}

export async function acceptBusinessInvitation(
  invitationId: string,
  email: string,
): Promise<LocalInvitation> {
  const address = tidyEmail(email);
  const isMeant = (invitation: LocalInvitation) =>
    invitation.invitationId === invitationId && invitation.email === address;
  const list = await invitations.update((current) => {
    const invitation = current.find(isMeant);
    if (!invitation) throw new Error('Invitation was not found on this device.');
    if (invitation.status !== 'pending') throw new Error('Invitation is no longer active.');
    const accepted = { ...invitation, status: 'accepted' as const, acceptedAt: new Date().toISOString() };
    return current.map((other) => (other === invitation ? accepted : other));
  });
  return list.find(isMeant) as LocalInvitation;
}

/** False when this device has no such invitation. */
export async function revokeBusinessInvitation(invitationId: string): Promise<boolean> {
  let found = false;
  await invitations.update((list) => {
    const invitation = list.find((other) => other.invitationId === invitationId);
    found = invitation !== undefined;
    if (!invitation) return list;
    return list.map((other) => (other === invitation ? { ...other, status: 'revoked' } : other));
  });
  return found;
}

export async function listBusinessInvitations(): Promise<LocalInvitation[]> {
  return invitations.load();
}

/** Removes what an earlier version of the app left behind. */
export async function clearLocalOwnerSession(): Promise<void> {
  await keyValueStore.removeItem(LOCAL_OWNER_SESSION_KEY);
}

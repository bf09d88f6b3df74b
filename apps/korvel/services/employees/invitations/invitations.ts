/*
 * Holds the steps that sending, inviting and revoking share: who may do it, how an invitation is
 * found and changed in the store, and how the change goes on record. Writes pass
 * invitationStore.update a function of the current list, so they don't put back an older copy. An
 * operation usually checks the owner, finds the invitation, changes it and tells of it last.
 */
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { randomLetters } from '@/platform/values/randomLetters';
import { type EmployeeInvitation, invitationStore } from './invitationStores';

/**
 * The time in base 36 and then random letters, which tell apart two ids of the same millisecond.
 * 1700000000000, for example, becomes loyw3v28.
 */
export const newInvitationId = (prefix: 'employee-invite' | 'lawfirm-invite'): string =>
  `${prefix}-${Date.now().toString(36)}-${randomLetters(5)}`;

/**
 * An empty name falls back to the e-mail as well, which ?? would not do.
 */
export const nameOf = ({ fullName, email }: EmployeeInvitation): string => fullName || email;

export async function requireInvitingOwner(): Promise<KorvelSession> {
  // Also the owner's own device may be in a cashier's hands.
  const session = await requireRight('roles.manage').catch(() => null);
  // A missing right was turned into null above, so it ends in the same message as a role that is
  // not the owner's. Holding the right is not enough by itself.
  if (!session || !isOwnerHere(session.role)) {
    throw new UserActionError('Only the business owner can manage employee access links.');
  }
  return session;
}

/**
 * A cancelled invitation counts as not found, although it may stay in the store until the cloud
 * has heard of it. Accepted and inactive ones are found, so callers that need a certain status
 * check it themselves.
 */
export async function findInvitation(
  id: string,
  otherwise = 'Invitation was not found.',
): Promise<EmployeeInvitation> {
  const invitation = (await invitationStore.latest()).find(
    (other) => other.id === id && other.status !== 'cancelled',
  );
  if (!invitation) throw new UserActionError(otherwise);
  return invitation;
}

/** Changes an invitation. Each change builds on the invitation as it is by then. */
export async function changeInvitation(
  id: string,
  changed: Partial<EmployeeInvitation>,
): Promise<EmployeeInvitation> {
  const updatedAt = new Date().toISOString();
  // updatedAt is spread last, so a caller cannot set it. An unknown id changes nothing in the map
  // and is noticed only by the search afterwards.
  const list = await invitationStore.update((invitations) =>
    invitations.map((other) => (other.id === id ? { ...other, ...changed, updatedAt } : other)),
  );
  const invitation = list.find((other) => other.id === id);
  if (!invitation) throw new UserActionError('Invitation was not found.');
  return invitation;
}

export const addInvitation = (invitation: EmployeeInvitation): Promise<unknown> =>
  invitationStore.update((invitations) => [invitation, ...invitations]);

export const forgetInvitation = (id: string): Promise<unknown> =>
  invitationStore.update((invitations) => invitations.filter((other) => other.id !== id));

/**
 * A failure to record is swallowed, so that it doesn't make a change that is already stored look
 * failed.
 */
export const recordAccess = (
  { email, fullName: name, role, businessId, branchId }: EmployeeInvitation,
  message: string,
): Promise<unknown> =>
  loginActivityService
    .record({ email, name, role, businessId, branchId, status: 'success', isAccessChange: true, message })
    .catch(() => undefined);

interface Told {
  eventType: string;
  action: string;
  summary: string;
  module?: string;
  relatedRoute?: string;
  priority?: 'important' | 'critical';
}

export async function tellOfInvitation(
  invitation: EmployeeInvitation,
  { email }: KorvelSession,
  { eventType, module = 'payroll', priority = 'critical', ...told }: Told,
): Promise<void> {
  await recordAccess(invitation, told.summary);
  // The caller's fields follow the default route and so replace it, but come before the fixed
  // ones, which they cannot replace. Unlike recordAccess, a failure here reaches the caller.
  await mutationAuditService.record({
    relatedRoute: '/korvel/payroll?tab=invitations',
    ...told,
    eventType: `employee.${eventType}`,
    module,
    priority,
    businessId: invitation.businessId,
    branchId: invitation.branchId,
    entityType: 'employee_invitation',
    entityId: invitation.id,
    actor: { email },
    source: 'local_offline',
    outcome: 'success',
  });
}

import type { Employee, EmploymentType } from '@/apps/korvel/offline/employees/records';
import { isKorvelRole, type KorvelRole, type KorvelSession } from '@/apps/korvel/offline/session/records';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import {
  queueBusinessInvitation,
  revokeBusinessInvitation,
} from '@/apps/korvel/services/session/localAccounts';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { randomLetters } from '@/platform/randomLetters';
import { employeeService } from './employeeService';
import { askInvitations, type DeliveryAnswer, type InvitationRow } from './invitationCloud';

/** An invitation to work in a branch, with an account of one's own or on the business's devices alone. */
export interface EmployeeInvitation {
  id: string;
  businessId: string;
  branchId: string;
  employeeId?: string;
  /** Empty: the employee works on the business's own devices. */
  email: string;
  fullName?: string;
  phone?: string;
  role: KorvelRole;
  assignedBranchIds: string[];
  employmentType?: EmploymentType;
  status: 'pending' | 'accepted' | 'cancelled';
  authInvitationId?: string;
  emailDeliveryStatus: string;
  emailDeliveryError?: string;
  emailLastAttemptedAt?: string;
  resendAlreadyQueued?: boolean;
  resendAvailableAt?: string;
  invitedBy?: string;
  /** "pending": the cloud has yet to hear of it, a cancellation too. */
  syncStatus: 'pending' | 'synced';
  createdAt: string;
  updatedAt: string;
}

export interface InviteEmployeeRequest {
  employeeId: string;
  branchId: string;
  email?: string;
  role: KorvelRole;
  assignedBranchIds: string[];
  pinLoginEnabled?: boolean;
  deviceLoginEnabled?: boolean;
  localPin?: string;
}

const store = createJsonStore<readonly EmployeeInvitation[]>({
  key: 'korvel.employeeInvitations.cache.v1',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

const NOT_SENT = 'The invitation email could not be sent.';
const nameOf = ({ fullName, email }: EmployeeInvitation) => fullName || email;

async function requireOwner(): Promise<KorvelSession> {
  const session = await getKorvelSession();
  if (session?.role !== 'owner') {
    throw new UserActionError('Only the business owner can manage employee access links.');
  }
  return session;
}

async function find(id: string): Promise<EmployeeInvitation> {
  const invitation = (await store.load()).find((other) => other.id === id && other.status !== 'cancelled');
  if (!invitation) throw new UserActionError('Invitation was not found.');
  return invitation;
}

/** Each change builds on the invitation as it is by then. */
async function change(id: string, changed: Partial<EmployeeInvitation>): Promise<EmployeeInvitation> {
  const updatedAt = new Date().toISOString();
  const list = await store.update((invitations) =>
    invitations.map((other) => (other.id === id ? { ...other, ...changed, updatedAt } : other)),
  );
  const invitation = list.find((other) => other.id === id);
  if (!invitation) throw new UserActionError('Invitation was not found.');
  return invitation;
}

const forget = (id: string) => store.update((invitations) => invitations.filter((other) => other.id !== id));

const delivered = (answer: DeliveryAnswer): Partial<EmployeeInvitation> => ({
  emailDeliveryStatus: answer.emailDeliveryStatus ?? 'failed',
  emailDeliveryError: answer.emailDeliveryError ?? undefined,
  emailLastAttemptedAt: answer.emailLastAttemptedAt ?? new Date().toISOString(),
  resendAlreadyQueued: answer.alreadyQueued,
  resendAvailableAt: answer.resendAvailableAt,
  syncStatus: 'synced',
});

const undelivered = (error: unknown): Partial<EmployeeInvitation> => ({
  emailDeliveryStatus: 'failed',
  emailDeliveryError: (error instanceof Error && error.message) || NOT_SENT,
  emailLastAttemptedAt: new Date().toISOString(),
});

const record = ({ email, role, businessId, branchId }: EmployeeInvitation, message: string) =>
  loginActivityService
    .record({ email, role, businessId, branchId, status: 'success', message })
    .catch(() => undefined);

async function tell(
  invitation: EmployeeInvitation,
  { email }: KorvelSession,
  what: 'resent' | 'cancelled' | 'deleted',
  action: string,
  summary: string,
) {
  await record(invitation, summary);
  await mutationAuditService.record({
    eventType: `employee.invitation_${what}`,
    module: 'payroll',
    action,
    summary,
    businessId: invitation.businessId,
    branchId: invitation.branchId,
    entityType: 'employee_invitation',
    entityId: invitation.id,
    relatedRoute: '/korvel/payroll?tab=invitations',
    actor: { email },
    source: 'local_offline',
    outcome: 'success',
    priority: what === 'resent' ? 'important' : 'critical',
  });
}

const leaveEmployee = async ({ employeeId }: EmployeeInvitation) => {
  if (employeeId)
    await employeeService.updateEmployee(employeeId, { invitationId: undefined }).catch(() => undefined);
};

const visibleIn = (businessId: string, branchId: string) => (invitation: EmployeeInvitation) =>
  invitation.businessId === businessId &&
  invitation.branchId === branchId &&
  invitation.status !== 'cancelled';

/** Sends what the cloud has not heard of: a cancelled invitation would otherwise still let somebody in. */
async function sendWaiting(businessId: string): Promise<void> {
  for (const invitation of await store.load()) {
    if (invitation.businessId !== businessId || invitation.syncStatus !== 'pending') continue;
    try {
      if (invitation.status === 'cancelled') {
        await askInvitations('cancel', invitation);
        await forget(invitation.id);
      } else if (invitation.emailDeliveryStatus !== 'failed') {
        await change(invitation.id, delivered(await askInvitations('generate', invitation)));
      }
    } catch {
      // The next refresh tries again.
    }
  }
}

/** One that was written on another device of the owner's. */
function fromCloud(businessId: string, row: InvitationRow): EmployeeInvitation | undefined {
  const { role_id: role, branch_id: branchId, status } = row;
  if (!isKorvelRole(role) || !branchId || (status !== 'pending' && status !== 'accepted')) return undefined;
  return {
    id: row.local_id,
    businessId,
    branchId,
    email: row.email,
    fullName: row.full_name ?? undefined,
    role,
    assignedBranchIds: [branchId],
    status,
    emailDeliveryStatus: row.email_delivery_status ?? 'not_configured',
    syncStatus: 'synced',
    createdAt: row.created_at ?? new Date().toISOString(),
    updatedAt: new Date().toISOString(),
  };
}

function withRows(
  businessId: string,
  invitations: readonly EmployeeInvitation[],
  rows: readonly InvitationRow[],
): EmployeeInvitation[] {
  const byId = new Map(rows.map((row) => [row.local_id, row]));
  const known = invitations.map((invitation): EmployeeInvitation => {
    const row = byId.get(invitation.id);
    byId.delete(invitation.id);
    if (!row || invitation.syncStatus === 'pending') return invitation;
    return {
      ...invitation,
      status: invitation.status === 'pending' && row.status === 'accepted' ? 'accepted' : invitation.status,
      emailDeliveryStatus: row.email_delivery_status ?? invitation.emailDeliveryStatus,
      emailDeliveryError: row.email_delivery_error ?? undefined,
    };
  });
  return [...known, ...[...byId.values()].flatMap((row) => fromCloud(businessId, row) ?? [])];
}

export const employeeInvitationService = {
  /** The branch's invitations, newest first. */
  async list(businessId: string, branchId: string): Promise<EmployeeInvitation[]> {
    const found = (await store.load()).filter(visibleIn(businessId, branchId));
    return found.sort((a, b) => b.createdAt.localeCompare(a.createdAt));
  },

  /** With what the cloud knows by now; what it has not heard of goes there first. */
  async refreshStatuses(businessId: string, branchId: string): Promise<EmployeeInvitation[]> {
    const session = await getKorvelSession();
    if (session?.role === 'owner') {
      await sendWaiting(businessId);
      const answer = await askInvitations('status', { businessId }).catch(() => undefined);
      const rows = answer?.invitations;
      if (rows) await store.update((invitations) => withRows(businessId, invitations, rows));
    }
    return employeeInvitationService.list(businessId, branchId);
  },

  async invite(
    request: InviteEmployeeRequest,
  ): Promise<{ invitation: EmployeeInvitation; employee: Employee }> {
    const session = await requireOwner();
    const { employeeId, branchId, role, pinLoginEnabled = false, deviceLoginEnabled = true } = request;
    const { businessId } = session;
    const email = (request.email ?? '').trim().toLowerCase();
    const employee = await employeeService.getEmployee(employeeId);
    if (!employee || employee.businessId !== businessId) {
      throw new UserActionError('Select an existing employee from Employees & Payroll.');
    }
    if (!employee.appRoleEnabled) {
      throw new UserActionError('Enable App Access for this employee in Employees & Payroll first.');
    }
    const isInvited = (other: EmployeeInvitation) =>
      other.employeeId === employeeId && other.status === 'pending';
    if ((await store.load()).some(isInvited)) {
      throw new UserActionError('This employee already has a pending app invitation.');
    }
    const now = new Date().toISOString();
    const branchIds = request.assignedBranchIds.length > 0 ? request.assignedBranchIds : [branchId];
    const local = email ? await queueBusinessInvitation({ email, businessId, branchIds, role }) : undefined;
    const invitation: EmployeeInvitation = {
      id: `employee-invite-${Date.now().toString(36)}-${randomLetters(5)}`,
      businessId,
      branchId,
      employeeId,
      email,
      fullName: employee.fullName,
      phone: employee.phone,
      role,
      assignedBranchIds: branchIds,
      employmentType: employee.employmentType,
      status: email ? 'pending' : 'accepted',
      authInvitationId: local?.invitationId,
      emailDeliveryStatus: 'not_configured',
      invitedBy: session.userId,
      syncStatus: email ? 'pending' : 'synced',
      createdAt: now,
      updatedAt: now,
    };
    let updated = await employeeService.updateEmployee(employeeId, {
      role,
      appRole: role,
      appRoleEnabled: true,
      ...(email && { email }),
      invitationId: invitation.id,
      assignedBranchIds: branchIds,
      pinLoginEnabled,
      deviceLoginEnabled,
    });
    if (pinLoginEnabled && request.localPin) {
      updated = await employeeService.resetAppPin(employeeId, request.localPin);
    }
    await store.update((invitations) => [invitation, ...invitations]);
    const words = role.replaceAll('_', ' ');
    if (!email) {
      await record(invitation, `${words} access assigned to ${employee.fullName} for on-device login.`);
      return { invitation, employee: updated };
    }
    const outcome = await askInvitations('generate', invitation).then(delivered, undelivered);
    await record(invitation, `Invitation created for ${employee.fullName} with ${words} access.`);
    return { invitation: await change(invitation.id, outcome), employee: updated };
  },

  async resend(id: string): Promise<EmployeeInvitation> {
    const session = await requireOwner();
    const invitation = await find(id);
    if (invitation.status !== 'pending') throw new UserActionError('Only pending invitations can be resent.');
    await change(id, { emailDeliveryStatus: 'queued', emailDeliveryError: undefined, syncStatus: 'pending' });
    try {
      const sent = await change(id, delivered(await askInvitations('resend', invitation)));
      await tell(
        sent,
        session,
        'resent',
        'resend_employee_invitation',
        `Invitation delivery attempted for ${nameOf(sent)}.`,
      );
      return sent;
    } catch (error) {
      await change(id, undelivered(error));
      throw error;
    }
  },

  /** An address that the owner passes on by other means. */
  async shareAccessLink(
    id: string,
  ): Promise<{ invitation: EmployeeInvitation; inviteUrl: string; expiresAt?: string }> {
    await requireOwner();
    const invitation = await find(id);
    if (invitation.status !== 'pending') throw new UserActionError('Only pending invitations can be shared.');
    const answer = await askInvitations('generate', invitation);
    if (!answer.inviteUrl) {
      throw new UserActionError('The secure employee invitation link could not be created.');
    }
    const { inviteUrl, expiresAt } = answer;
    return { invitation: await change(id, delivered(answer)), inviteUrl, expiresAt };
  },

  async cancel(id: string): Promise<EmployeeInvitation> {
    const session = await requireOwner();
    const invitation = await find(id);
    const cancelled = await change(id, { status: 'cancelled', syncStatus: 'pending' });
    if (invitation.authInvitationId)
      await revokeBusinessInvitation(invitation.authInvitationId).catch(() => false);
    void sendWaiting(invitation.businessId);
    await leaveEmployee(invitation);
    await tell(
      cancelled,
      session,
      'cancelled',
      'cancel_employee_invitation',
      `Pending invitation cancelled for ${nameOf(invitation)}.`,
    );
    return cancelled;
  },

  /** Removes it from the history. Whoever accepted it stays. */
  async delete(id: string): Promise<EmployeeInvitation> {
    const session = await requireOwner();
    const invitation = await find(id);
    if (invitation.status === 'pending') return employeeInvitationService.cancel(id);
    await forget(id);
    await leaveEmployee(invitation);
    await tell(
      invitation,
      session,
      'deleted',
      'delete_employee_invitation',
      `Invitation history deleted for ${nameOf(invitation)}.`,
    );
    return invitation;
  },
};

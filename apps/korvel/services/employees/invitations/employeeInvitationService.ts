import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import {
  queueBusinessInvitation,
  revokeBusinessInvitation,
} from '@/apps/korvel/services/session/accounts/localAccounts';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { deliver, exchangeInvitations } from './invitationDelivery';
import { type EmployeeInvitation, invitationStore } from './invitationStores';
import {
  addInvitation,
  changeInvitation,
  findInvitation,
  forgetInvitation,
  nameOf,
  newInvitationId,
  recordAccess,
  requireInvitingOwner,
  tellOfInvitation,
} from './invitations';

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

const leaveEmployee = async ({ employeeId }: EmployeeInvitation) => {
  if (employeeId)
    await employeeService.updateEmployee(employeeId, { invitationId: undefined }).catch(() => undefined);
};

export const employeeInvitationService = {
  /** The branch's invitations, newest first. */
  async list(businessId: string, branchId: string): Promise<EmployeeInvitation[]> {
    const { employees } = await loadEmployeeCache();
    const hasLeft = ({ employeeId }: EmployeeInvitation) =>
      employees.some((one) => one.id === employeeId && (isSeparated(one) || !one.appRoleEnabled));
    const found = (await employeeInvitationService.listAll()).flatMap((invitation) => {
      if (invitation.businessId !== businessId || invitation.branchId !== branchId) return [];
      const isOver = invitation.status === 'accepted' && hasLeft(invitation);
      return isOver ? { ...invitation, status: 'inactive' as const } : invitation;
    });
    return found.sort((a, b) => b.createdAt.localeCompare(a.createdAt));
  },

  /** The invitations of every business and branch on this device. */
  listAll: async (): Promise<EmployeeInvitation[]> =>
    (await invitationStore.load()).filter(({ status }) => status !== 'cancelled'),

  /** Lists invitations with what the cloud knows by now; what it has not heard of goes there first. */
  async refreshStatuses(businessId: string, branchId: string): Promise<EmployeeInvitation[]> {
    const session = await getKorvelSession();
    if (session?.role === 'owner') await exchangeInvitations(businessId).catch(() => undefined);
    return employeeInvitationService.list(businessId, branchId);
  },

  async invite(
    request: InviteEmployeeRequest,
  ): Promise<{ invitation: EmployeeInvitation; employee: Employee }> {
    const session = await requireInvitingOwner();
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
    if ((await invitationStore.load()).some(isInvited)) {
      throw new UserActionError('This employee already has a pending app invitation.');
    }
    const now = new Date().toISOString();
    const branchIds = request.assignedBranchIds.length > 0 ? request.assignedBranchIds : [branchId];
    const local = email ? await queueBusinessInvitation({ email, businessId, branchIds, role }) : undefined;
    const invitation: EmployeeInvitation = {
      id: newInvitationId('employee-invite'),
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
    await addInvitation(invitation);
    const words = role.replaceAll('_', ' ');
    if (!email) {
      await recordAccess(invitation, `${words} access assigned to ${employee.fullName} for on-device login.`);
      return { invitation, employee: updated };
    }
    const { invitation: sent } = await deliver(invitation);
    await recordAccess(invitation, `Invitation created for ${employee.fullName} with ${words} access.`);
    return { invitation: sent, employee: updated };
  },

  async cancel(id: string): Promise<EmployeeInvitation> {
    const session = await requireInvitingOwner();
    const invitation = await findInvitation(id);
    const cancelled = await changeInvitation(id, { status: 'cancelled', syncStatus: 'pending' });
    if (invitation.authInvitationId)
      await revokeBusinessInvitation(invitation.authInvitationId).catch(() => false);
    void exchangeInvitations(invitation.businessId).catch(() => undefined);
    await leaveEmployee(invitation);
    await tellOfInvitation(cancelled, session, {
      eventType: 'invitation_cancelled',
      action: 'cancel_employee_invitation',
      summary: `Pending invitation cancelled for ${nameOf(invitation)}.`,
    });
    return cancelled;
  },

  /** Removes it from the history. Whoever accepted it stays. */
  async delete(id: string): Promise<EmployeeInvitation> {
    const session = await requireInvitingOwner();
    const invitation = await findInvitation(id);
    if (invitation.status === 'pending') return employeeInvitationService.cancel(id);
    await forgetInvitation(id);
    await leaveEmployee(invitation);
    await tellOfInvitation(invitation, session, {
      eventType: 'invitation_deleted',
      action: 'delete_employee_invitation',
      summary: `Invitation history deleted for ${nameOf(invitation)}.`,
    });
    return invitation;
  },
};

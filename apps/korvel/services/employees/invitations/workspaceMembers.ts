/*
 * Lets people into a law firm by e-mail and takes their access away again, both for the owner
 * alone. The two work in opposite order. An invitation is stored first and sent afterwards, so it
 * survives a lost network; a revocation asks the cloud first and touches the store only once the
 * cloud has confirmed it.
 */
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { askInvitations } from './invitationCloud';
import { deliver, resendInvitation } from './invitationDelivery';
import {
  addInvitation,
  changeInvitation,
  type EmployeeInvitation,
  findInvitation,
  invitationStore,
  nameOf,
  newInvitationId,
  requireInvitingOwner,
  tellOfInvitation,
} from './invitations';

export interface WorkspaceMemberInviteRequest {
  branchId: string;
  email: string;
  fullName?: string;
  /** Told as soon as the invitation is on this device; its mail takes longer. */
  onLocal?: (invitation: EmployeeInvitation) => void;
}

/** Lets somebody into a law firm by their address alone: its people are no employees with hours and wages here. */
export async function inviteWorkspaceMember({
  branchId,
  fullName,
  onLocal,
  ...request
}: WorkspaceMemberInviteRequest): Promise<EmployeeInvitation> {
  const { businessId, userId } = await requireInvitingOwner();
  // The search below compares addresses exactly, so capitals and outer spaces have to go first;
  // otherwise the same person typed differently would get a second invitation.
  const email = request.email.trim().toLowerCase();
  if (!email.includes('@')) throw new UserActionError('Enter a valid email address.');
  const waiting = (await invitationStore.load()).find(
    (other) => other.businessId === businessId && other.email === email && other.status === 'pending',
  );
  // Whoever is waiting already gets the same invitation again, with the name and branch it was
  // first given.
  if (waiting) return resendInvitation(waiting.id, onLocal);
  const now = new Date().toISOString();
  const invitation: EmployeeInvitation = {
    id: newInvitationId('lawfirm-invite'),
    businessId,
    branchId,
    email,
    fullName: fullName?.trim() || undefined,
    role: 'vertical_operator',
    assignedBranchIds: [branchId],
    employmentType: 'full_time',
    status: 'pending',
    workspaceApp: 'tovani',
    emailDeliveryStatus: 'queued',
    invitedBy: userId,
    syncStatus: 'pending',
    createdAt: now,
    updatedAt: now,
  };
  await addInvitation(invitation);
  onLocal?.(invitation);
  // On a failure the invitation stays in the store with its outcome. Inviting the same address
  // once more then takes the resend path above.
  const { invitation: sent, failure } = await deliver(invitation);
  if (failure) throw failure;
  return sent;
}

/** Needs the cloud: whoever is let go must not find the door open. */
export async function revokeWorkspaceMember(id: string): Promise<{ invitation: EmployeeInvitation }> {
  const session = await requireInvitingOwner();
  const member = await findInvitation(id, 'Firm user was not found.');
  if (member.status !== 'accepted') throw new UserActionError('Only an active firm user can be revoked.');
  const { revoked } = await askInvitations('revoke', member);
  // Anything but a plain true counts as a refusal, and the member stays accepted on this device.
  if (revoked !== true) throw new UserActionError('The firm user could not be revoked.');
  // Marked synced because the cloud has done the revoking itself, so no exchange has to take it
  // up.
  const invitation = await changeInvitation(id, { status: 'inactive', syncStatus: 'synced' });
  await tellOfInvitation(invitation, session, {
    eventType: 'access_revoked',
    module: 'settings',
    action: 'revoke_firm_user',
    summary: `Firm access revoked for ${nameOf(invitation)}.`,
    relatedRoute: '/tovani/settings',
  });
  return { invitation };
}

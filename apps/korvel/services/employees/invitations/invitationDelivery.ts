/*
 * Carries invitations between this device's store and the cloud: one at a time when the owner
 * sends, resends or shares, and together when the outbox runs. A send asks the cloud first and
 * then writes the outcome into the stored invitation, where syncStatus decides whether a later
 * exchange takes it up again. deliver and exchangeInvitations run under one lock and read the
 * store again inside it, so whichever comes second sees what the first has done. shareAccessLink
 * asks the cloud outside that lock.
 */
import { isKorvelRole } from '@/apps/korvel/offline/session/roles';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { OUTBOX_ORDER, registerOperationalOutbox } from '@/apps/korvel/services/cloud/syncRegistry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import {
  askInvitations,
  type DeliveryAnswer,
  InvitationRefused,
  type InvitationRow,
  mailRefusalOf,
} from './invitationCloud';
import { type EmployeeInvitation, invitationStore } from './invitationStores';
import {
  changeInvitation,
  findInvitation,
  forgetInvitation,
  nameOf,
  requireInvitingOwner,
  tellOfInvitation,
} from './invitations';

const NOT_SENT = 'The invitation email could not be sent.';

/**
 * Any answer makes the invitation synced, even one that reports a failed mail, because the cloud
 * has it by then. An answer without a delivery status counts as failed.
 */
const delivered = (answer: DeliveryAnswer): Partial<EmployeeInvitation> => ({
  emailDeliveryStatus: answer.emailDeliveryStatus ?? 'failed',
  emailDeliveryError: mailRefusalOf(answer.emailDeliveryError),
  emailLastAttemptedAt: answer.emailLastAttemptedAt ?? new Date().toISOString(),
  resendAlreadyQueued: answer.alreadyQueued,
  resendAvailableAt: answer.resendAvailableAt,
  syncStatus: 'synced',
});

/**
 * A thrown value that is no Error, or an Error with an empty message, falls back to NOT_SENT, so a
 * failed send has a text to show.
 */
const undelivered = (error: unknown): Partial<EmployeeInvitation> => ({
  emailDeliveryStatus: 'failed',
  emailDeliveryError: (error instanceof Error && error.message) || NOT_SENT,
  emailLastAttemptedAt: new Date().toISOString(),
  // An invitation that the cloud has refused is for the owner to send again; one that it never heard of goes
  // there by itself.
  syncStatus: error instanceof InvitationRefused ? 'synced' : 'pending',
});

/** Two that send at once, in one tab or in two, would mail an invitation twice. */
const inTurn = <T>(work: () => Promise<T>): Promise<T> =>
  keyValueStore.withLock('korvel.invitations.send', work);

interface Sent {
  invitation: EmployeeInvitation;
  failure?: unknown;
}

/**
 * Expects the lock to be held: deliver and exchange both call it from inside their turn. A failed
 * request is stored and handed back as failure instead of being thrown, which lets exchange go on
 * with the next invitation. If the invitation has left the store meanwhile, changeInvitation
 * throws in the catch as well, and then the whole call rejects.
 */
async function send(invitation: EmployeeInvitation, action: 'generate' | 'resend'): Promise<Sent> {
  try {
    const answer = await askInvitations(action, invitation);
    return { invitation: await changeInvitation(invitation.id, delivered(answer)) };
  } catch (failure) {
    return { invitation: await changeInvitation(invitation.id, undelivered(failure)), failure };
  }
}

/** Sends an invitation, and keeps what became of its mail. */
export const deliver = (
  { id }: EmployeeInvitation,
  action: 'generate' | 'resend' = 'generate',
): Promise<Sent> =>
  inTurn(async () => {
    // Read again under the lock, because an exchange may have sent the invitation while this call
    // waited for its turn. With 'generate' an invitation that is synced by now is returned without
    // a second mail; 'resend' goes out in either case.
    const invitation = await findInvitation(id);
    const isSent = action === 'generate' && invitation.syncStatus === 'synced';
    return isSent ? { invitation } : send(invitation, action);
  });

/**
 * The rights and the status are checked before anything is stored, and the queued state is stored
 * and told to onLocal before the network is asked. When the request fails, the stored invitation
 * already carries the reason, and the caller gets the original error.
 */
export async function resendInvitation(
  id: string,
  onLocal?: (invitation: EmployeeInvitation) => void,
): Promise<EmployeeInvitation> {
  const session = await requireInvitingOwner();
  const { status } = await findInvitation(id);
  if (status !== 'pending') throw new UserActionError('Only pending invitations can be resent.');
  // The explicit undefined matters: changeInvitation spreads these fields over the stored ones, so
  // leaving emailDeliveryError out would keep the error of the last attempt beside the new queued
  // state.
  const queued = await changeInvitation(id, {
    emailDeliveryStatus: 'queued',
    emailDeliveryError: undefined,
    syncStatus: 'pending',
  });
  onLocal?.(queued);
  const { invitation, failure } = await deliver(queued, 'resend');
  if (failure) throw failure;
  // Reached whenever the cloud answered, also when its answer says that the mail failed; the
  // summary therefore speaks of an attempt only.
  await tellOfInvitation(invitation, session, {
    eventType: 'invitation_resent',
    action: 'resend_employee_invitation',
    summary: `Invitation delivery attempted for ${nameOf(invitation)}.`,
    priority: 'important',
  });
  return invitation;
}

/** An address that the owner passes on by other means. */
export async function shareAccessLink(
  id: string,
): Promise<{ invitation: EmployeeInvitation; inviteUrl: string; expiresAt?: string }> {
  await requireInvitingOwner();
  const invitation = await findInvitation(id);
  if (invitation.status !== 'pending') throw new UserActionError('Only pending invitations can be shared.');
  // Asks also when the invitation is synced already, since the address comes with the answer
  // alone: delivered leaves it out of what is stored. An answer without an address leaves the
  // store as it was.
  const answer = await askInvitations('generate', invitation);
  if (!answer.inviteUrl) {
    throw new UserActionError('The secure employee invitation link could not be created.');
  }
  const { inviteUrl, expiresAt } = answer;
  return { invitation: await changeInvitation(id, delivered(answer)), inviteUrl, expiresAt };
}

/** Reads an invitation that was written on another device of the owner's. */
function fromCloud(businessId: string, row: InvitationRow): EmployeeInvitation | undefined {
  // A row with an unknown role, no branch or a status other than pending or accepted gives
  // undefined, which withRows drops. Missing branch_ids mean the one branch: branch_id 'b1' with
  // an empty list becomes assignedBranchIds ['b1'].
  const { role_id: role, branch_id: branchId, status } = row;
  if (!isKorvelRole(role) || !branchId || (status !== 'pending' && status !== 'accepted')) return undefined;
  return {
    id: row.local_id,
    businessId,
    branchId,
    email: row.email,
    fullName: row.full_name ?? undefined,
    role,
    assignedBranchIds: row.branch_ids?.length ? row.branch_ids : [branchId],
    status,
    ...(row.workspace_app === 'tovani' && { workspaceApp: 'tovani' }),
    emailDeliveryStatus: row.email_delivery_status ?? 'not_configured',
    syncStatus: 'synced',
    createdAt: row.created_at ?? new Date().toISOString(),
    updatedAt: new Date().toISOString(),
  };
}

/** Joins an invitation with the cloud's row: it has reached the cloud, whatever became of the answer. */
function withRow(invitation: EmployeeInvitation, row: InvitationRow | undefined): EmployeeInvitation[] {
  // A cancellation made here outranks the row. Joining the two would mark it synced, and the cloud
  // would then never be told to cancel.
  if (!row || invitation.status === 'cancelled') return [invitation];
  // Cancelled on another device.
  if (row.status === 'cancelled' && invitation.status === 'pending') return [];
  // Only the step from pending to accepted is taken over from the cloud. An invitation that is
  // inactive here stays so, even if the row still says accepted.
  return [
    {
      ...invitation,
      status: invitation.status === 'pending' && row.status === 'accepted' ? 'accepted' : invitation.status,
      emailDeliveryStatus: row.email_delivery_status ?? invitation.emailDeliveryStatus,
      emailDeliveryError: mailRefusalOf(row.email_delivery_error),
      syncStatus: 'synced',
    },
  ];
}

/**
 * With invitations a and b here and rows for b and c, a stays as it is, b is joined with its row,
 * and c is added if fromCloud can read it. The flatMap calls let either side yield nothing, which
 * is how an invitation cancelled elsewhere leaves the list.
 */
function withRows(
  businessId: string,
  invitations: readonly EmployeeInvitation[],
  rows: readonly InvitationRow[],
): EmployeeInvitation[] {
  const known = new Set(invitations.map(({ id }) => id));
  const byId = new Map(rows.map((row) => [row.local_id, row]));
  return [
    ...invitations.flatMap((invitation) => withRow(invitation, byId.get(invitation.id))),
    ...rows.filter(({ local_id }) => !known.has(local_id)).flatMap((row) => fromCloud(businessId, row) ?? []),
  ];
}

const waitingOf = async (businessId: string) =>
  (await invitationStore.latest()).filter(
    (invitation) => invitation.businessId === businessId && invitation.syncStatus === 'pending',
  );

/**
 * Tells the cloud what it has not heard of, and hears what it knows: a cancelled invitation would otherwise still let
 * somebody in. Rejects when that gets no answer.
 */
export const exchangeInvitations = (businessId: string): Promise<void> => inTurn(() => exchange(businessId));

/**
 * Cancellations go first, and each is forgotten only after the cloud has taken it, so one that
 * fails is still waiting at the next run. Such a failure rejects and ends this run before anything
 * is sent.
 */
async function exchange(businessId: string): Promise<void> {
  for (const invitation of await waitingOf(businessId)) {
    if (invitation.status !== 'cancelled') continue;
    await askInvitations('cancel', invitation);
    await forgetInvitation(invitation.id);
  }
  // This has to come before the sending below. An invitation whose answer was lost is still
  // pending here, but its row makes withRow mark it synced, and the second waitingOf no longer
  // finds it. Without rows in the answer the store is left alone.
  const { invitations: rows } = await askInvitations('status', { businessId });
  if (rows) await invitationStore.update((invitations) => withRows(businessId, invitations, rows));
  // Only invitations that the cloud does not have are sent: the first mail may have gone out although its
  // answer was lost.
  for (const invitation of await waitingOf(businessId)) await send(invitation, 'generate');
}

/**
 * The pending count covers cancellations too and is given whatever the role, while only an owner
 * in a cloud workspace uploads. With nothing waiting, an upload asks the cloud nothing. A rejected
 * exchange is passed on to the registry.
 */
export function registerInvitationOutbox(): void {
  registerOperationalOutbox({
    name: 'invitations',
    order: OUTBOX_ORDER.monitoring,
    health: async ({ businessId }) => ({ pendingCount: (await waitingOf(businessId)).length }),
    async upload({ businessId, branchId, role }) {
      const waiting = role === 'owner' && isCloudWorkspaceScope(businessId, branchId);
      if (waiting && (await waitingOf(businessId)).length > 0) await exchangeInvitations(businessId);
      return undefined;
    },
  });
}

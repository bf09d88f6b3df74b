import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { loadPendingLocalAccount } from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import { openCloud } from '@/platform/cloud/openCloud';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { withinTime } from '@/platform/values/withinTime';
import { loadPendingOwnerSignup } from './pendingOwnerSignup';

/** The cloud's answer to somebody who accepts an invitation to work with an account of their own. */
export interface AcceptedInvitation {
  accepted: boolean;
  /** The person was asked, and would rather not. */
  declined?: true;
  workspaceApp?: string;
  businessId?: string;
  branchId?: string;
}

interface WaitingInvitation {
  id: string;
  businessName: string;
  role: KorvelRole;
  ownerName: string | null;
  ownerEmail: string | null;
  /** Whether the invited person has a place in some business already. */
  worksAlready: boolean;
}

const ANSWER_MS = 10_000;

/** Null when the cloud did not answer. */
async function ask<Answer>(body: {
  action: string;
  invitationId?: string;
  evenPutOff?: boolean;
}): Promise<Answer | null> {
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return null;
  const call = cloud.functions.invoke<Answer>('korvel-employee-invitations', { body });
  const answer = await withinTime(call, ANSWER_MS, 'invitation_late').catch(() => null);
  return answer?.error ? null : (answer?.data ?? null);
}

/** Their business may not be in the cloud yet. */
const isSettingUpBusiness = async (email: string): Promise<boolean> =>
  Boolean((await loadPendingLocalAccount(email)) ?? (await loadPendingOwnerSignup()));

function mayAccept({ businessName, role, ownerName, ownerEmail }: WaitingInvitation): Promise<boolean> {
  // A name alone proves nothing: it may be that of the very person who reads it.
  const owner = ownerEmail && [ownerName, `(${ownerEmail})`].filter(Boolean).join(' ');
  const values = { role: ROLE_LABELS[role] };
  return confirm({
    title: fillText('Work at {business} too?', { business: businessName }),
    message: owner
      ? fillText(
          '{owner} invites you to work there as {role}. If you accept, it opens now. Nothing changes where you work today.',
          { ...values, owner },
        )
      : fillText(
          'An owner without an email address invites you to work there as {role}. Accept only if you know who it is.',
          values,
        ),
    confirmLabel: 'Accept',
    cancelLabel: 'Not now',
  });
}

/**
 * Lets whoever has just signed in to the cloud into the business that invited them. Anybody can invite anybody: only
 * those who work nowhere yet are not asked. "Not now" holds until the person comes for the invitation itself. Null when
 * the cloud did not answer.
 */
export async function answerInvitation(
  email: string,
  evenPutOff = false,
): Promise<AcceptedInvitation | null> {
  const waiting = await ask<{ invitation: WaitingInvitation | null }>({ action: 'waiting', evenPutOff });
  if (!waiting) return null;
  const { invitation } = waiting;
  if (!invitation) return { accepted: false };
  const isAsked = invitation.worksAlready || (await isSettingUpBusiness(email));
  if (isAsked && !(await mayAccept(invitation))) {
    await ask({ action: 'putOff', invitationId: invitation.id });
    return { accepted: false, declined: true };
  }
  return ask<AcceptedInvitation>({ action: 'accept', invitationId: invitation.id });
}

import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';

export interface InvitationRow {
  local_id: string;
  email: string;
  status: string;
  email_delivery_status: string | null;
  email_delivery_error: string | null;
  full_name?: string | null;
  role_id?: string;
  branch_id?: string;
  branch_ids?: string[];
  created_at?: string;
  workspace_app?: string;
}

export interface DeliveryAnswer {
  emailDeliveryStatus?: string;
  emailDeliveryError?: string | null;
  emailLastAttemptedAt?: string | null;
  inviteUrl?: string;
  expiresAt?: string;
  alreadyQueued?: boolean;
  resendAvailableAt?: string;
}

type Answer = DeliveryAnswer & { invitations?: InvitationRow[]; revoked?: boolean; error?: string };

interface Invited {
  businessId: string;
  branchId?: string;
  assignedBranchIds?: readonly string[];
  id?: string;
  email?: string;
  fullName?: string;
  phone?: string;
  role?: string;
  workspaceApp?: string;
}

/** The cloud has heard of it and says no: sending it again by itself would change nothing. */
export class InvitationRefused extends UserActionError {}

const ANSWER_MS = 12_000;
const LATE = 'Employee invitation link timed out. Check the connection and try again.';
const OFFLINE = 'Connect to the internet to create or revoke an employee access link.';

/** Answers the function's own words on what went wrong, without the key of a link that may stand in them. */
async function detailOf(error: { message: string; context?: unknown }): Promise<string | undefined> {
  const { context } = error;
  const body = context instanceof Response ? await context.json().catch(() => undefined) : undefined;
  const said = body?.error ?? body?.message;
  return typeof said === 'string' ? withoutKeys(said.trim()) || undefined : undefined;
}

export const withoutKeys = (text: string): string =>
  text.replace(/([?&](?:token|token_hash)=)[^&\s]*/g, '$1[redacted]');

const MAIL_REFUSALS: Readonly<Record<string, string>> = {
  your_own_email_is_not_confirmed: 'Confirm your own email address first. Then send the invitation again.',
  too_many_invitation_emails_today:
    'Too many invitations were mailed today. Share the link, or send it tomorrow.',
};

/** Why no mail went out, to be read by the owner. */
export const mailRefusalOf = (code: string | null | undefined): string | undefined =>
  code ? (MAIL_REFUSALS[code] ?? code.replaceAll('_', ' ')) : undefined;

/** The sentence that the owner reads. */
export function sentenceOf(detail: string | undefined): string {
  const words = detail?.replaceAll('_', ' ') ?? '';
  if (/\b(rate|rate limit(ed)?|limit|too many)\b/i.test(words)) {
    return 'This invitation was requested recently. Wait two minutes, then tap Resend again.';
  }
  if (/owner membership required/i.test(words)) {
    return 'Owner authorization expired. Return to Dashboard, reconnect this device, then try Resend.';
  }
  return (
    words || 'The invitation service could not complete the request. Check the connection and try again.'
  );
}

export async function askInvitations(
  action: 'generate' | 'resend' | 'cancel' | 'revoke' | 'status',
  { id, workspaceApp = 'korvel', ...invited }: Invited,
): Promise<Answer> {
  const cloud = await openCloud();
  if (!cloud) throw new UserActionError(OFFLINE);
  const { businessId, branchId, assignedBranchIds: branchIds, email, fullName, phone, role } = invited;
  const place = { businessId, branchId, localInvitationId: id, workspaceApp };
  const call = cloud.functions.invoke<Answer>('korvel-employee-invitations', {
    body: { action, ...place, branchIds, email, fullName, phone, role },
  });
  const { data, error } = await withinTime(call, ANSWER_MS, LATE);
  if (error) {
    const isRefused = error.context instanceof Response && error.context.status < 500;
    throw new (isRefused ? InvitationRefused : UserActionError)(sentenceOf(await detailOf(error)));
  }
  if (data?.error) throw new InvitationRefused(sentenceOf(withoutKeys(data.error)));
  return data ?? {};
}

import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { withinTime } from '@/apps/korvel/services/workspace/withinTime';
import { openCloud } from '@/platform/openCloud';

export interface InvitationRow {
  local_id: string;
  email: string;
  status: string;
  email_delivery_status: string | null;
  email_delivery_error: string | null;
  full_name?: string | null;
  role_id?: string;
  branch_id?: string;
  created_at?: string;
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

type Answer = DeliveryAnswer & { invitations?: InvitationRow[]; error?: string };

interface Invited {
  businessId: string;
  branchId?: string;
  id?: string;
  email?: string;
  fullName?: string;
  phone?: string;
  role?: string;
}

const ANSWER_MS = 12_000;
const LATE = 'Employee invitation link timed out. Check the connection and try again.';
const OFFLINE = 'Connect to the internet to create or revoke an employee access link.';

/** What the function said went wrong, without the key of a link that may stand in it. */
async function detailOf(error: { message: string; context?: unknown }): Promise<string | undefined> {
  const { context } = error;
  const body = context instanceof Response ? await context.json().catch(() => undefined) : undefined;
  const said = body?.error ?? body?.message;
  return typeof said === 'string' ? withoutKeys(said.trim()) || undefined : undefined;
}

export const withoutKeys = (text: string): string =>
  text.replace(/([?&](?:token|token_hash)=)[^&\s]*/g, '$1[redacted]');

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
  action: 'generate' | 'resend' | 'cancel' | 'status',
  { id, businessId, branchId, email, fullName, phone, role }: Invited,
): Promise<Answer> {
  const cloud = await openCloud();
  if (!cloud) throw new UserActionError(OFFLINE);
  const body = { action, businessId, branchId, localInvitationId: id, email, fullName, phone, role };
  const call = cloud.functions.invoke<Answer>('korvel-employee-invitations', {
    body: { ...body, workspaceApp: 'korvel' },
  });
  const { data, error } = await withinTime(call, ANSWER_MS, LATE);
  if (error) throw new UserActionError(sentenceOf(await detailOf(error)));
  if (data?.error) throw new UserActionError(sentenceOf(withoutKeys(data.error)));
  return data ?? {};
}

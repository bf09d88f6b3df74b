import { callerClient, serviceClient } from '../_shared/clients.ts';
import { Refusal, serveActions, text } from '../_shared/http.ts';
import { type Delivery, sendMail } from '../_shared/mail.ts';

/** The database accepts an invitation for as long. */
const LIFETIME_MS = 30 * 24 * 60 * 60 * 1000;
const RESEND_AFTER_MS = 2 * 60 * 1000;

const INVITATION =
  'local_id, email, status, email_delivery_status, email_delivery_error, email_provider_message_id, email_last_attempted_at';

interface InvitationRow {
  status: string;
  email_delivery_status: string;
  email_delivery_error: string | null;
  email_provider_message_id: string | null;
  email_last_attempted_at: string | null;
}

type Body = Record<string, unknown>;
type Caller = ReturnType<typeof callerClient>;

/** The database lets owners write invitations, and nobody else. */
function check(error: { code?: string; message: string } | null): void {
  if (!error) return;
  if (error.code === '42501') throw new Refusal('owner_membership_required', 403);
  if (/^2/.test(error.code ?? '')) throw new Refusal('invalid_invitation');
  throw new Error(error.message);
}

const delivery = (row: InvitationRow) => ({
  emailDeliveryStatus: row.email_delivery_status,
  emailDeliveryError: row.email_delivery_error,
  emailProviderMessageId: row.email_provider_message_id,
  emailLastAttemptedAt: row.email_last_attempted_at,
});

/** A page of the web app, or of the app on the phone where there is none. Only a page under development names itself. */
function pageOf(path: string, request: Request): URL {
  const origin = request.headers.get('origin') ?? '';
  const app = Deno.env.get('KORVEL_WEB_APP_URL') || (/^http:\/\/localhost(:\d+)?$/.test(origin) && origin);
  return app ? new URL(path, app) : new URL(`korvel:/${path}`);
}

/** Signs in whoever opens it, so it goes to that very address and nowhere else. */
async function createSignInLink(email: string, workspaceApp: string, request: Request): Promise<string> {
  const returnTo = pageOf('/korvel/auth-callback', request);
  if (workspaceApp === 'tovani') returnTo.searchParams.set('workspaceApp', workspaceApp);
  const { data, error } = await serviceClient().auth.admin.generateLink({
    type: 'magiclink',
    email,
    options: { redirectTo: returnTo.toString() },
  });
  if (error) throw new Error(error.message);
  return data.properties.action_link;
}

/**
 * Sends the invitation by mail. Where none may go out, the invitation stands all the same, and the owner
 * passes its address on.
 */
async function sendInvitation(
  caller: Caller,
  email: string,
  workspaceApp: string,
  inviteUrl: string,
  request: Request,
): Promise<Delivery> {
  const refusal = await caller.rpc('korvel_refuse_invitation_mail', { p_email: email });
  if (refusal.error) throw new Error(refusal.error.message);
  if (refusal.data) return { status: 'failed', id: null, error: refusal.data };

  // The link confirms the address: whoever signed up with it before may not come in along with its owner.
  const disowned = await serviceClient().rpc('korvel_disown_unconfirmed_account', { p_email: email });
  if (disowned.error) throw new Error(disowned.error.message);
  return sendMail({
    to: email,
    subject: 'Your access to Korvel',
    text:
      'You have been given access to your workplace in Korvel. Open the link within an hour, on the device you work ' +
      `with. To log in later or on another device, go to ${inviteUrl} and choose "Forgot password?": that gives you a ` +
      'password for this email address.',
    // The link also makes an account for an address without one, which "Forgot password" then gives a
    // password.
    link: await createSignInLink(email, workspaceApp, request),
    linkLabel: 'Open Korvel',
  });
}

async function invite(caller: Caller, body: Body, request: Request) {
  const businessId = text(body.businessId);
  const localId = text(body.localInvitationId);
  const found = await caller
    .from('korvel_employee_invitations')
    .select(INVITATION)
    .eq('business_id', businessId)
    .eq('local_id', localId)
    .maybeSingle<InvitationRow>();
  check(found.error);
  const earlier = found.data;
  if (earlier && earlier.status !== 'pending') throw new Refusal('invitation_is_no_longer_pending', 409);
  const resendAvailableAt = Date.parse(earlier?.email_last_attempted_at ?? '') + RESEND_AFTER_MS;
  if (
    body.action === 'resend' &&
    earlier?.email_delivery_status === 'sent' &&
    resendAvailableAt > Date.now()
  ) {
    return {
      ...delivery(earlier),
      alreadyQueued: true,
      resendAvailableAt: new Date(resendAvailableAt).toISOString(),
    };
  }

  const email = text(body.email).toLowerCase();
  const workspaceApp = text(body.workspaceApp) || 'korvel';
  const invitation = {
    business_id: businessId,
    branch_id: text(body.branchId),
    branch_ids: Array.isArray(body.branchIds) ? body.branchIds.map(text) : [],
    local_id: localId,
    email,
    full_name: text(body.fullName) || null,
    phone: text(body.phone) || null,
    role_id: text(body.role),
    workspace_app: workspaceApp,
  };
  const invitations = caller.from('korvel_employee_invitations');
  check((await invitations.upsert(invitation, { onConflict: 'business_id,local_id' })).error);

  const inviteUrl = pageOf('/korvel/login', request).toString();
  const sent = await sendInvitation(caller, email, workspaceApp, inviteUrl, request);
  const now = new Date();
  const outcome = {
    email_delivery_status: sent.status,
    email_delivery_error: sent.error,
    email_provider_message_id: sent.id,
    email_last_attempted_at: now.toISOString(),
  };
  const kept = await invitations
    .update({ ...outcome, updated_at: now.toISOString() })
    .eq('business_id', businessId)
    .eq('local_id', localId);
  check(kept.error);
  return {
    ...delivery({ status: 'pending', ...outcome }),
    inviteUrl,
    expiresAt: new Date(now.getTime() + LIFETIME_MS).toISOString(),
    alreadyQueued: false,
    resendAvailableAt: new Date(now.getTime() + RESEND_AFTER_MS).toISOString(),
  };
}

serveActions(async (body, request) => {
  const caller = callerClient(request);
  const businessId = text(body.businessId);
  const localId = text(body.localInvitationId);
  switch (body.action) {
    case 'generate':
    case 'resend':
      return invite(caller, body, request);
    case 'waiting': {
      const { data, error } = await caller.rpc('korvel_waiting_invitation', {
        p_even_put_off: body.evenPutOff === true,
      });
      if (error) throw new Refusal('sign_in_required', 401);
      if (!data) return { invitation: null };
      return {
        invitation: {
          id: data.id,
          businessName: data.business_name,
          role: data.role_id,
          ownerName: data.owner_name,
          ownerEmail: data.owner_email,
          worksAlready: data.works_already,
        },
      };
    }
    case 'putOff': {
      const { error } = await caller.rpc('korvel_put_off_invitation', {
        p_invitation_id: text(body.invitationId) || null,
      });
      if (error) throw new Refusal('sign_in_required', 401);
      return { putOff: true };
    }
    case 'accept': {
      const { data, error } = await caller.rpc('korvel_accept_employee_invitation', {
        p_invitation_id: text(body.invitationId) || null,
      });
      if (error) throw new Refusal('sign_in_required', 401);
      return {
        accepted: data.accepted,
        workspaceApp: data.workspace_app,
        businessId: data.business_id,
        branchId: data.branch_id,
      };
    }
    case 'status': {
      const { data, error } = await caller
        .from('korvel_employee_invitations')
        .select(`${INVITATION}, full_name, role_id, branch_id, branch_ids, workspace_app, created_at`)
        .eq('business_id', businessId);
      check(error);
      return { invitations: data };
    }
    case 'cancel': {
      const { data, error } = await caller
        .from('korvel_employee_invitations')
        .update({ status: 'cancelled', updated_at: new Date().toISOString() })
        .eq('business_id', businessId)
        .eq('local_id', localId)
        .eq('status', 'pending')
        .select('local_id');
      check(error);
      return { cancelled: Boolean(data?.length) };
    }
    case 'revoke': {
      const { data, error } = await caller.rpc('korvel_revoke_employee_access', {
        p_business_id: businessId,
        p_local_id: localId,
      });
      check(error);
      return { revoked: data === true };
    }
    default:
      throw new Refusal('unknown_action');
  }
});

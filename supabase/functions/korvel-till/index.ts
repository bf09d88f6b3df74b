import { serviceClient } from '../_shared/clients.ts';
import { Refusal, serveActions, text } from '../_shared/http.ts';

interface OpenTill {
  error?: string;
  businessId: string;
  branchId: string;
  /** None until its first sign-in. */
  email: string | null;
}

type Service = ReturnType<typeof serviceClient>;

async function open(service: Service, body: Record<string, unknown>): Promise<OpenTill> {
  const { data, error } = await service.rpc('korvel_open_till', {
    p_till_id: text(body.tillId),
    p_secret: text(body.secret),
    p_employee_id: text(body.employeeId),
    p_next_hash: text(body.nextHash) || null,
  });
  if (error) throw /^22/.test(error.code) ? new Refusal('invalid_request') : new Error(error.message);
  if (data.error) throw new Refusal(data.error, data.error === 'too_many_tries' ? 429 : 403);
  return data;
}

/** Nobody reads what is sent to this address, and so nobody resets a password there. */
async function createAccount(service: Service, tillId: string, { businessId, branchId }: OpenTill) {
  const { data, error } = await service.auth.admin.createUser({
    email: `till-${crypto.randomUUID()}@till.invalid`,
    email_confirm: true,
    app_metadata: { till: { id: tillId, businessId, branchId } },
  });
  if (error) throw error;
  // Another tab may have been faster.
  const kept = await service
    .from('korvel_tills')
    .update({ auth_user_id: data.user.id })
    .eq('id', tillId)
    .is('auth_user_id', null);
  if (kept.error) throw new Error(kept.error.message);
}

/** Signs a till in that staff have opened with a quick PIN: its credential proves that somebody connected it. */
serveActions(async (body) => {
  const service = serviceClient();
  if (body.action === 'signIn') {
    let till = await open(service, body);
    if (!till.email) {
      await createAccount(service, text(body.tillId), till);
      till = await open(service, body);
    }
    const { data, error } = await service.auth.admin.generateLink({
      type: 'magiclink',
      email: till.email ?? '',
    });
    if (error) throw error;
    return { hashedToken: data.properties.hashed_token };
  }
  if (body.action === 'remove') {
    const { error } = await service.rpc('korvel_remove_till', {
      p_till_id: text(body.tillId),
      p_secret: text(body.secret),
    });
    if (error) throw new Error(error.message);
    return { removed: true };
  }
  throw new Refusal('unknown_action');
});

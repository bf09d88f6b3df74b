import { serviceClient } from '../_shared/clients.ts';
import { Refusal, serveActions, text } from '../_shared/http.ts';

interface OpenTill {
  error?: string;
  businessId: string;
  branchId: string;
  /** None until its first sign-in. */
  email: string | null;
  /** Whether the PIN of whoever sits there was checked, and which PIN they have by now. */
  isProved: boolean;
  pinSalt: string | null;
}

type Service = ReturnType<typeof serviceClient>;

async function ask<Answer>(service: Service, procedure: string, given: object): Promise<Answer> {
  const { data, error } = await service.rpc(procedure, given);
  if (error) throw /^22/.test(error.code) ? new Refusal('invalid_request') : new Error(error.message);
  if (data.error) throw new Refusal(data.error, 403);
  return data;
}

const open = (service: Service, body: Record<string, unknown>) =>
  ask<OpenTill>(service, 'korvel_sit_down', {
    p_till_id: text(body.tillId),
    p_secret: text(body.secret),
    p_seats: Array.isArray(body.seats) ? body.seats : [],
    p_next_hash: text(body.nextHash) || null,
  });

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

/** Signs a till in for whoever sits there: its credential proves that somebody connected it, a PIN who they are. */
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
    const { isProved, pinSalt } = till;
    return { hashedToken: data.properties.hashed_token, isProved, pinSalt };
  }
  if (body.action === 'checkPin') {
    return ask<object>(service, 'korvel_check_pin_at_till', {
      p_till_id: text(body.tillId),
      p_secret: text(body.secret),
      p_employee_id: text(body.employeeId),
      p_salt: text(body.salt) || null,
      p_hash: text(body.hash) || null,
    });
  }
  if (body.action === 'relayKeys') {
    return ask<object>(service, 'korvel_relay_keys', {
      p_till_id: text(body.tillId),
      p_secret: text(body.secret),
    });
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

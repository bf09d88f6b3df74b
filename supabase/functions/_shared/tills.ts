import type { serviceClient } from './clients.ts';
import { Refusal } from './http.ts';

type Service = ReturnType<typeof serviceClient>;

/** Procedures answer with `error` what they refuse. */
export async function ask<Answer>(service: Service, procedure: string, given: object): Promise<Answer> {
  const { data, error } = await service.rpc(procedure, given);
  if (error) throw /^22/.test(error.code) ? new Refusal('invalid_request') : new Error(error.message);
  if (data?.error) throw new Refusal(data.error, 403);
  return data;
}

/** Answers its user. Nobody reads what is sent to this address, and so nobody resets a password there. */
export async function createTillAccount(
  service: Service,
  till: { id: string; businessId: string; branchId: string },
): Promise<string> {
  const { data, error } = await service.auth.admin.createUser({
    email: `till-${crypto.randomUUID()}@till.invalid`,
    email_confirm: true,
    app_metadata: { till },
  });
  if (error) throw error;
  // Another tab may have given the till an account just before.
  const kept = await service
    .from('korvel_tills')
    .update({ auth_user_id: data.user.id })
    .eq('id', till.id)
    .is('auth_user_id', null);
  if (kept.error) throw new Error(kept.error.message);
  const { data: row } = await service.from('korvel_tills').select('auth_user_id').eq('id', till.id).single();
  return row?.auth_user_id;
}

/** Signs in whoever holds it, once. */
export async function oneTimeToken(service: Service, email: string): Promise<string> {
  const { data, error } = await service.auth.admin.generateLink({ type: 'magiclink', email });
  if (error) throw error;
  return data.properties.hashed_token;
}

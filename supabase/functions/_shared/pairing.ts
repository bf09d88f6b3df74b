import { callerClient, serviceClient } from './clients.ts';
import { Refusal, text } from './http.ts';
import { ask, createTillAccount, oneTimeToken } from './tills.ts';

type Body = Record<string, unknown>;

/** What the cloud grants a device. */
interface Grant {
  business_id: string;
  branch_id: string;
  seat_type: string;
  /** Whose account opens there. */
  owner?: { user_id: string; email: string };
  till_user_id?: string;
}

const ONE_TASK = ['order_taker', 'kitchen_display', 'customer_queue_display', 'rider', 'owner_monitor'];

/** Calls a procedure with the rights of whoever called: a refusal is the procedure's own word. */
export async function askAsCaller<Answer>(
  request: Request,
  procedure: string,
  given: object,
): Promise<Answer> {
  const { data, error } = await callerClient(request).rpc(procedure, given);
  if (!error) return data;
  // The caller's sign-in has run out, or there was none.
  if (error.code === 'PGRST301' || error.code === 'PGRST302') throw new Refusal('not_authenticated', 401);
  if (!/^(22|42501)/.test(error.code)) throw new Error(error.message);
  throw new Refusal(/^[a-z_]+$/.test(error.message) ? error.message : 'not_authenticated', 403);
}

const deviceOf = (body: Body) => ({
  p_token: text(body.pairingToken).toLowerCase(),
  p_till_id: text(body.tillId),
  p_secret: text(body.secret),
});

/** The new device's word, each time with the secret that it registered with. Asking for news is registering again. */
export const register = (body: Body): Promise<object> =>
  ask(serviceClient(), 'korvel_register_device', {
    ...deviceOf(body),
    p_device_id: text(body.deviceId),
    p_device_name: text(body.deviceName),
  });

export async function claim(body: Body): Promise<{ pairing: object; hashedToken?: string }> {
  const service = serviceClient();
  const grant = await ask<Grant>(service, 'korvel_claim_pairing', {
    ...deviceOf(body),
    p_proof: text(body.transferPin) || null,
    p_employee_id: text(body.cashierId) || null,
    p_pin_salt: text(body.pinSalt) || null,
    p_pin_hash: text(body.pinHash) || null,
    ...(body.branchId ? { p_branch_id: text(body.branchId) } : {}),
  });
  const { owner, till_user_id, ...pairing } = grant;
  if (owner) {
    return { pairing: { ...pairing, ...owner }, hashedToken: await oneTimeToken(service, owner.email) };
  }
  if (!ONE_TASK.includes(grant.seat_type)) return { pairing };
  const till = { id: text(body.tillId), businessId: grant.business_id, branchId: grant.branch_id };
  return { pairing: { ...pairing, user_id: till_user_id ?? (await createTillAccount(service, till)) } };
}

/**
 * Answers what both sides ask of a pairing of either kind, by `action`. Undefined for an action that is none
 * of these.
 */
export function followPairing(body: Body, request: Request): Promise<object> | undefined {
  const p_pairing = text(body.pairingId) || text(body.pairingToken).toLowerCase();
  const decide = (p_is_approved: boolean) =>
    askAsCaller<object>(request, 'korvel_decide_pairing', { p_pairing, p_is_approved });
  switch (body.action) {
    case 'register':
    case 'target_status':
      return register(body);
    case 'source_status':
      return askAsCaller(request, 'korvel_pairing_status', { p_pairing });
    case 'approve':
      return decide(true);
    case 'reject':
      return decide(false);
    case 'claim':
      return claim(body);
    default:
      return undefined;
  }
}

import { serviceClient } from '../_shared/clients.ts';
import { Refusal, serveActions, text } from '../_shared/http.ts';
import { ask, createTillAccount, oneTimeToken } from '../_shared/tills.ts';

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

const open = (service: Service, body: Record<string, unknown>) =>
  ask<OpenTill>(service, 'korvel_sit_down', {
    p_till_id: text(body.tillId),
    p_secret: text(body.secret),
    p_sittings: Array.isArray(body.sittings) ? body.sittings : [],
    p_next_hash: text(body.nextHash) || null,
  });

/** Signs a till in for whoever sits there: its credential proves that somebody connected it, a PIN who they are. */
serveActions(async (body) => {
  const service = serviceClient();
  if (body.action === 'signIn') {
    let till = await open(service, body);
    if (!till.email) {
      const { businessId, branchId } = till;
      await createTillAccount(service, { id: text(body.tillId), businessId, branchId });
      till = await open(service, body);
    }
    const { isProved, pinSalt } = till;
    return { hashedToken: await oneTimeToken(service, till.email ?? ''), isProved, pinSalt };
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

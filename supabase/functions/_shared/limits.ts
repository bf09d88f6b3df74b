import { serviceClient } from './clients.ts';

async function ask(procedure: string, given: Record<string, string>): Promise<boolean> {
  const { data, error } = await serviceClient().rpc(procedure, given);
  if (error) throw error;
  return data === true;
}

/**
 * The address as the platform tells it, not as callers can write it themselves. The same as
 * `korvel.caller_address`.
 */
export const addressOf = ({ headers }: Request): string =>
  headers.get('cf-connecting-ip') ?? headers.get('x-forwarded-for')?.split(',').at(-1)?.trim() ?? '';

/** Whether somebody who is signed out may have one more code sent to this address today. Counts it. */
export const allowsResetMail = (email: string, request: Request) =>
  ask('korvel_allow_reset_mail', { p_email: email, p_sender: addressOf(request) });

/** Whether one more try at the code that was sent last is allowed. Counts it. */
export const allowsResetCode = (email: string) => ask('korvel_allow_reset_code', { p_email: email });

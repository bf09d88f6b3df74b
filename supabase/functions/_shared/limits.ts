import { serviceClient } from './clients.ts';

/** Whether an address may have one more of these. Counts it. */
export async function allowsMail(email: string, action: 'request' | 'verify' | 'invite'): Promise<boolean> {
  const { data, error } = await serviceClient().rpc('korvel_allow_mail_attempt', {
    p_email: email,
    p_action: action,
  });
  if (error) throw error;
  return data === true;
}

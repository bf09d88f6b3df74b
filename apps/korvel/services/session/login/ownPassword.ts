import { slowWrongTries } from '@/apps/korvel/services/pins/pinLock';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { hasPasswordHere, isPendingAccountPassword, verifyLocalPassword } from './offlinePassword';

/** Whether the person who is signed in has a password that this device can check without a network. */
export async function canProveOwnPassword(): Promise<boolean> {
  const email = (await getKorvelSession().catch(() => null))?.email;
  return email !== undefined && hasPasswordHere(email);
}

/** Whether whoever stands here is the person who is signed in. */
export async function isOwnPassword(password: string): Promise<boolean> {
  const email = (await getKorvelSession())?.email;
  if (!email) return false;
  return slowWrongTries(
    async () =>
      (await verifyLocalPassword(email, password)) ||
      (await isPendingAccountPassword(email, password)) === true,
  );
}

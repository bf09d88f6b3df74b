import { slowWrongTries } from '@/apps/korvel/services/pins/pinLock';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { hasPasswordHere, isPendingAccountPassword, verifyLocalPassword } from './offlinePassword';
import { isRecoveryCode, isRightRecoveryCode } from './recoveryCode';

/** Whether the person who is signed in has a password that this device can check without a network. */
export async function canProveOwnPassword(): Promise<boolean> {
  const email = (await getKorvelSession().catch(() => null))?.email;
  return email !== undefined && hasPasswordHere(email);
}

/** Whether whoever stands here is the person who is signed in. An owner may have a code in place of a password. */
export async function isOwnPassword(password: string): Promise<boolean> {
  const { email, role, businessId = '' } = (await getKorvelSession()) ?? {};
  if (role === 'owner' && isRecoveryCode(password) && (await isRightRecoveryCode(businessId, password))) {
    return true;
  }
  if (!email) return false;
  return slowWrongTries(
    async () =>
      (await verifyLocalPassword(email, password)) ||
      (await isPendingAccountPassword(email, password)) === true,
  );
}

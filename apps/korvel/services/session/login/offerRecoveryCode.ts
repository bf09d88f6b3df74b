import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { showDialog } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { canProveOwnPassword } from './ownPassword';
import { hasRecoveryCode, keepRecoveryCode, newRecoveryCode } from './recoveryCode';

/** Businesses whose owner does not want to be asked again while the app runs. */
const putOff = new Set<string>();

/** Whether an owner who forgets the Owner PIN could prove in no other way who they are. */
export async function needsRecoveryCode(): Promise<boolean> {
  const { role, businessId } = (await getKorvelSession()) ?? {};
  if (role !== 'owner' || !businessId || isPractice(businessId)) return false;
  return !(await canProveOwnPassword()) && !(await hasRecoveryCode(businessId));
}

/** Shows a code to whoever has just typed the Owner PIN, and keeps it once they have written it down. Answers whether they have. */
export async function giveRecoveryCode(): Promise<boolean> {
  const { businessId } = (await getKorvelSession()) ?? {};
  if (!businessId) return false;
  const code = newRecoveryCode();
  const isWritten = await showDialog({
    title: fillText('Recovery code {code}', { code }),
    message:
      'Write this recovery code down, and keep it at home. If you forget the PIN, it opens your business on this device.',
    choices: [
      { label: 'I have written it down', value: true },
      { label: 'Not now', value: false, style: 'cancel' },
    ],
    dismissValue: false,
  });
  if (isWritten) await keepRecoveryCode(businessId, code);
  else putOff.add(businessId);
  return isWritten;
}

/** The same, for PINs that were chosen before there were codes: who forgets one would get in no more. */
export async function offerRecoveryCode(): Promise<void> {
  const { businessId = '' } = (await getKorvelSession()) ?? {};
  if (!putOff.has(businessId) && (await needsRecoveryCode())) await giveRecoveryCode();
}

import type { PinCheckResult } from '@/apps/korvel/services/pins/pinStore';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { isOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';

/**
 * An open screen is no owner: a PIN is changed by whoever knows it. Who has forgotten it shows by their password that they are the
 * one who is signed in.
 */
export async function requireCurrentPin(
  current: string,
  verify: (pin: string) => Promise<PinCheckResult>,
): Promise<void> {
  const isRight = isPin(current)
    ? (await verify(current)).authorized || (await isOwnPassword(current))
    : current !== '' && (await isOwnPassword(current));
  if (!isRight) throw new WrongFields({ current: 'This is neither the present PIN nor your password.' });
}

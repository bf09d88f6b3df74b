import { hasLeftPlaces } from '@/apps/korvel/offline/sync/leftPlaces';
import { EmailVerificationPendingError } from '@/apps/korvel/services/cloud/authErrors';
import { confirmDeviceSwitchIfNeeded } from '@/apps/korvel/services/session/accounts/accountSwitch';
import { KorvelAuthBlockedError } from '@/apps/korvel/services/session/accounts/localAccounts';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { openProductionSession } from './emailLogin';
import { type LoginAttempt, recordFailedLogin, sendWhatIsLeft, turnAway } from './loginAttempt';
import { mapLoginError } from './loginErrors';

export type LoginResult =
  | { type: 'opened'; route: string }
  /** The person thought better of it. */
  | { type: 'declined' }
  | { type: 'refused'; error: UserFacingError; mustVerifyEmail?: boolean };

/** Logs in by e-mail and password. Never fails: what went wrong is for the person to read. */
export async function logIn(attempt: LoginAttempt): Promise<LoginResult> {
  const { email } = attempt;
  try {
    if (!(await confirmDeviceSwitchIfNeeded({ email }))) return { type: 'declined' };
    const route = await openProductionSession(attempt);
    // A password proves more than the Owner PIN, which may be forgotten.
    await cashierViewModeService.exitForOwner();
    if (hasLeftPlaces()) void sendWhatIsLeft();
    return { type: 'opened', route };
  } catch (failure) {
    // Somebody who only mistypes finds their work as it was.
    if (failure instanceof KorvelAuthBlockedError) await turnAway();
    const error = mapLoginError(failure);
    await recordFailedLogin(email, error, failure instanceof KorvelAuthBlockedError ? 'blocked' : 'failed');
    return { type: 'refused', error, mustVerifyEmail: failure instanceof EmailVerificationPendingError };
  }
}

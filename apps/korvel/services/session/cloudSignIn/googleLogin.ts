import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { GoogleCancelledError } from '@/apps/korvel/services/cloud/authErrors';
import {
  isBiometricHardwareAvailable,
  setBiometricUnlockEnabled,
  unlockSavedSession,
} from '@/apps/korvel/services/session/login/biometricUnlock';
import type { LoginResult } from '@/apps/korvel/services/session/login/logIn';
import type { LoginAttempt } from '@/apps/korvel/services/session/login/loginAttempt';
import { webPage } from '@/platform/page/webPage';
import { askGoogleOnPhone, signInWithGoogleWeb } from './googleSignIn';
import { describeCallbackFailure, finishSignInCallback } from './signInCallback';

/**
 * Logs in with Google, for accounts without a password. A browser leaves the app for it and ends on the
 * callback's page.
 */
export async function logInWithGoogle({
  biometricUnlock,
}: Pick<LoginAttempt, 'biometricUnlock'>): Promise<LoginResult | undefined> {
  try {
    if (webPage) {
      await signInWithGoogleWeb();
      return undefined;
    }
    // The phone's browser asks its owner's account for no password: whoever holds the phone would get past the lock.
    const isOpen = (await loadVerifiedKorvelSession().catch(() => null)) !== null;
    if (isOpen && !(await unlockSavedSession())) return { type: 'declined' };
    const route = await finishSignInCallback(await askGoogleOnPhone());
    if (route === '/korvel/login') return { type: 'declined' };
    // When the same person stays signed in, the phone's lock stays as it is.
    const isNew = route !== '/korvel';
    if (isNew && (await isBiometricHardwareAvailable())) await setBiometricUnlockEnabled(biometricUnlock);
    return { type: 'opened', route };
  } catch (failure) {
    if (failure instanceof GoogleCancelledError) return { type: 'declined' };
    return { type: 'refused', error: describeCallbackFailure(failure) };
  }
}

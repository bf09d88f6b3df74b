import { GoogleCancelledError } from '@/apps/korvel/services/cloud/authErrors';
import {
  isBiometricHardwareAvailable,
  promptBiometricUnlock,
  setBiometricUnlockEnabled,
  UNLOCK,
} from '@/apps/korvel/services/session/login/biometricUnlock';
import type { LoginResult } from '@/apps/korvel/services/session/login/logIn';
import { webPage } from '@/platform/page/webPage';
import { askGoogleOnPhone, signInWithGoogleWeb } from './googleSignIn';
import { describeCallbackFailure, finishSignInCallback } from './signInCallback';

export interface GoogleLogin {
  biometricUnlock: boolean;
  /** Somebody is signed in, and did not unlock the app. */
  isLocked: boolean;
}

/** For accounts without a password. A browser leaves the app for it and ends on the callback's page. */
export async function logInWithGoogle({
  biometricUnlock,
  isLocked,
}: GoogleLogin): Promise<LoginResult | undefined> {
  try {
    if (webPage) {
      await signInWithGoogleWeb();
      return undefined;
    }
    // The phone's browser asks its owner's account for no password: whoever holds the phone would get past the lock.
    if (isLocked && !(await promptBiometricUnlock(UNLOCK))) return { type: 'declined' };
    const route = await finishSignInCallback(await askGoogleOnPhone());
    if (route === '/korvel/login') return { type: 'declined' };
    // Whoever did not switch accounts changes nothing for who stays.
    const isNew = route !== '/korvel';
    if (isNew && (await isBiometricHardwareAvailable())) await setBiometricUnlockEnabled(biometricUnlock);
    return { type: 'opened', route };
  } catch (failure) {
    if (failure instanceof GoogleCancelledError) return { type: 'declined' };
    return { type: 'refused', error: describeCallbackFailure(failure) };
  }
}

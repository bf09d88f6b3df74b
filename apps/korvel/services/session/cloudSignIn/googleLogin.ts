import { GoogleCancelledError } from '@/apps/korvel/services/cloud/authErrors';
import type { LoginResult } from '@/apps/korvel/services/session/login/logIn';
import { webPage } from '@/platform/page/webPage';
import { askGoogleOnPhone, signInWithGoogleWeb } from './googleSignIn';
import { describeCallbackFailure, finishSignInCallback } from './signInCallback';

/** For accounts without a password. A browser leaves the app for it and ends on the callback's page. */
export async function logInWithGoogle(): Promise<LoginResult | undefined> {
  try {
    if (webPage) {
      await signInWithGoogleWeb();
      return undefined;
    }
    return { type: 'opened', route: await finishSignInCallback(await askGoogleOnPhone()) };
  } catch (failure) {
    if (failure instanceof GoogleCancelledError) return { type: 'declined' };
    return { type: 'refused', error: describeCallbackFailure(failure) };
  }
}

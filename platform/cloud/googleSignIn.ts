import { Platform, TurboModuleRegistry } from 'react-native';
import type { GoogleAccess, GoogleSignIn, GoogleSignInSettings } from './googleSignIn.types';

export type { GoogleAccess, GoogleSignIn } from './googleSignIn.types';

let settings: GoogleSignInSettings | undefined;
let loading: Promise<typeof import('@react-native-google-signin/google-signin')['GoogleSignin']> | undefined;

async function load() {
  const { GoogleSignin } = await import('@react-native-google-signin/google-signin');
  if (settings) GoogleSignin.configure({ ...settings, scopes: [...settings.scopes] });
  return GoogleSignin;
}

// The package looks for its native half as soon as it is loaded: a build without it must start all the same.
function accounts() {
  loading ??= load();
  return loading;
}

function expiryOf(idToken: string): number | undefined {
  try {
    const [, claims = ''] = idToken.split('.');
    const { exp } = JSON.parse(atob(claims.replaceAll('-', '+').replaceAll('_', '/'))) as { exp?: number };
    return exp && exp * 1000;
  } catch {
    return undefined;
  }
}

async function askForAccess(): Promise<GoogleAccess> {
  const google = await accounts();
  // An iPhone forgets at each start who was signed in, until it is asked.
  if (!google.getCurrentUser()) await google.signInSilently();
  const email = google.getCurrentUser()?.user.email;
  const { accessToken, idToken } = await google.getTokens();
  // An iPhone renews both tokens together, in their last minute: the id token tells when the access token
  // ends.
  if (Platform.OS === 'ios') return { accessToken, email, expiresAt: expiryOf(idToken) };
  // Android hands out the one that it has kept, however old it is.
  await google.clearCachedAccessToken(accessToken);
  return { accessToken: (await google.getTokens()).accessToken, email };
}

let asking: Promise<GoogleAccess> | undefined;

/** Android gives up the first question when a second one comes. Both get the same answer. */
function getAccess(): Promise<GoogleAccess> {
  asking ??= askForAccess().finally(() => {
    asking = undefined;
  });
  return asking;
}

const deviceAccounts: GoogleSignIn = {
  configure(chosen) {
    settings = chosen;
  },
  async checkPlayServices() {
    await (await accounts()).hasPlayServices({ showPlayServicesUpdateDialog: true });
  },
  async signIn() {
    const google = await accounts();
    // Android asks nobody which account they want while somebody is signed in: the one before would be connected.
    await google.signOut().catch(() => undefined);
    const answer = await google.signIn();
    return answer.type === 'success'
      ? { status: 'signed_in', email: answer.data.user.email }
      : { status: 'cancelled' };
  },
  getAccess,
  async revokeAccess() {
    await (await accounts()).revokeAccess();
  },
};

/** Null in a build without it. */
export const googleSignIn: { module: GoogleSignIn | null } = {
  module: TurboModuleRegistry.get('RNGoogleSignin') ? deviceAccounts : null,
};

import { ownKeyOf } from '@/apps/korvel/services/session/ownStores';
import { requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { type GoogleAccess, type GoogleSignIn, googleSignIn } from '@/platform/cloud/googleSignIn';
import { request } from '@/platform/cloud/http';
import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { fillText } from '@/platform/values/filledText';
import {
  askForTokens,
  buildAuthUrl,
  forgetPendingRequest,
  getGoogleClientId,
  getRedirectUri,
  isGDriveConfigured,
  keepGoogleConnectReturnPath,
  SCOPES,
  type TokenAnswer,
} from './googleAuthorization';
import {
  forgetTokens,
  type GoogleDriveTokens,
  houseTokens,
  storeTokens,
  type TokenPlace,
} from './googleTokens';

const EMAIL = 'korvel.gdrive.email.v1';
const USER_INFO = 'https://www.googleapis.com/oauth2/v2/userinfo';
/** Stands in place of a refresh token. */
const BY_DEVICE = 'native-google-signin';
const DEVICE_TOKEN_MS = 3_000_000;
const RENEW_BEFORE_MS = 300_000;

export type GoogleConnection = { ok: true } | { ok: false; reason: string };

let facility: GoogleSignIn | null | undefined;

/** Set up once. Null in a build or on a device without it. */
export function getNativeGoogleSignin(): GoogleSignIn | null {
  if (facility !== undefined) return facility;
  facility = googleSignIn.module;
  try {
    const { drive, gmail, calendar, email } = SCOPES;
    const webClientId = getGoogleClientId();
    if (webClientId) {
      facility?.configure({
        webClientId,
        iosClientId: buildSettings.googleClientIds.ios ?? undefined,
        offlineAccess: false,
        scopes: [email, drive, gmail, calendar],
      });
    }
  } catch {
    facility = null;
  }
  return facility;
}

export const deviceTokens = ({ accessToken, expiresAt, email }: GoogleAccess): GoogleDriveTokens => ({
  accessToken,
  refreshToken: BY_DEVICE,
  expiresAt: expiresAt ?? Date.now() + DEVICE_TOKEN_MS,
  account: email,
});

/** Codes and messages of the sign-in, as sentences that help. */
export function readableGoogleConnectionError(error: unknown): string {
  const { code = '' } = (typeof error === 'object' && error !== null ? error : {}) as { code?: unknown };
  const message = error instanceof Error ? error.message : String(error ?? '');
  const text = `${code} ${message}`;
  if (String(code) === '10' || /DEVELOPER_ERROR|developer error/i.test(text)) {
    return fillText(
      "Google Drive sign-in is not enabled for this installed APK yet. The Android OAuth client must match package {package} and this app's signing SHA-1. Ask the app administrator to update the Google credential, then tap Connect again.",
      { package: buildSettings.applicationId },
    );
  }
  if (/NETWORK_ERROR|network error/i.test(text)) {
    return 'Google could not be reached. Check the internet connection and try again.';
  }
  if (/SIGN_IN_CANCELLED|cancel/i.test(text)) return 'Google sign-in was cancelled.';
  return message || 'Could not connect to Google Drive.';
}

/** The browser leaves the app for Google's page: this answers only when it did not. */
async function leaveForGoogle(returnPath = ''): Promise<GoogleConnection> {
  await keepGoogleConnectReturnPath(returnPath || '/korvel/settings');
  webPage?.goTo(await buildAuthUrl(undefined, getRedirectUri(returnPath)));
  await new Promise((resolve) => setTimeout(resolve, 20_000));
  return { ok: false, reason: 'Google could not be reached. Check the internet connection and try again.' };
}

/** Never fails: the reason is for the person who asked. */
export async function connectGoogleDrive({
  returnPath,
}: {
  returnPath?: string;
} = {}): Promise<GoogleConnection> {
  if (!isGDriveConfigured()) {
    return {
      ok: false,
      reason:
        'Google Drive backup has not been configured for this version of the app. Please contact your administrator to enable it.',
    };
  }
  try {
    await requireOwnerAtCounter('google_drive');
    if (webPage) return await leaveForGoogle(returnPath);
    const device = getNativeGoogleSignin();
    if (!device) return { ok: false, reason: 'Google Drive backup is unavailable in this preview build.' };
    await device.checkPlayServices();
    const user = await device.signIn();
    if (user.status === 'cancelled') return { ok: false, reason: 'Google sign-in was cancelled.' };
    await storeTokens(deviceTokens(await device.getAccess()));
    if (user.email) await storeEmail(user.email);
    return { ok: true };
  } catch (error) {
    return { ok: false, reason: readableGoogleConnectionError(error) };
  }
}

async function refreshAccessToken(refreshToken: string): Promise<GoogleDriveTokens> {
  if (refreshToken === BY_DEVICE) {
    const device = getNativeGoogleSignin();
    if (!device) throw new Error('Google Sign-In is unavailable');
    return deviceTokens(await device.getAccess());
  }
  const answer = await askForTokens({
    client_id: getGoogleClientId(),
    refresh_token: refreshToken,
    grant_type: 'refresh_token',
  });
  if (!answer.ok) throw new Error('Token refresh failed');
  const { access_token, expires_in } = (await answer.json()) as TokenAnswer;
  return { accessToken: access_token, refreshToken, expiresAt: Date.now() + expires_in * 1000 };
}

/**
 * Answers a token for one request to Google soon; null when there is no connection that works. Never fails.
 */
export function accessTokenFrom(place: TokenPlace): () => Promise<string | null> {
  /** By the tokens that are being renewed: others who ask meanwhile get the same new one. */
  const renewing = new Map<string, Promise<string | null>>();
  async function renew(
    own: Awaited<ReturnType<TokenPlace>>,
    { refreshToken, account }: GoogleDriveTokens,
  ): Promise<string | null> {
    try {
      const tokens = await refreshAccessToken(refreshToken);
      // Papers were connected to another account on this phone: the backups don't follow them there.
      if (account && tokens.account !== account) return null;
      const current = await own.load();
      // Disconnected meanwhile, or connected to another account.
      if (current?.refreshToken !== refreshToken) return current?.accessToken ?? null;
      await own.store(tokens);
      return tokens.accessToken;
    } catch {
      return null;
    }
  }
  return async () => {
    const own = await place();
    const tokens = await own.load();
    if (!tokens) return null;
    const { accessToken, expiresAt } = tokens;
    if (expiresAt - Date.now() >= RENEW_BEFORE_MS) return accessToken;
    const answer =
      renewing.get(accessToken) ?? renew(own, tokens).finally(() => renewing.delete(accessToken));
    renewing.set(accessToken, answer);
    return answer;
  };
}

export const getValidAccessToken = accessTokenFrom(houseTokens);

export const isGDriveConnected = async (): Promise<boolean> => (await getValidAccessToken()) !== null;

/** Connections and their names stay with the account that made them. */
export const storeEmail = async (email: string, key = EMAIL): Promise<void> =>
  keyValueStore.setItem(await ownKeyOf(key, 'account'), email);

export const readEmail = async (key = EMAIL): Promise<string | null> =>
  ownKeyOf(key, 'account')
    .then(keyValueStore.getItem)
    .catch(() => null);

/** Whether others have connected a Google account on this device, while whoever is here now has none. */
export async function haveOnlyOthersConnected(): Promise<boolean> {
  const [connected, own] = await Promise.all([keyValueStore.keys(EMAIL), ownKeyOf(EMAIL, 'account')]);
  return connected.length > 0 && !connected.includes(own);
}

export const forgetEmail = async (key = EMAIL): Promise<void> =>
  keyValueStore.removeItem(await ownKeyOf(key, 'account'));

export async function fetchAndStoreEmail(accessToken: string, key = EMAIL): Promise<void> {
  try {
    const answer = await request(USER_INFO, { headers: { Authorization: `Bearer ${accessToken}` } });
    const { email } = answer.ok ? ((await answer.json()) as { email?: string }) : {};
    if (email) await storeEmail(email, key);
  } catch {
    // The connection works without a name for it.
  }
}

export const getConnectedEmail = (): Promise<string | null> => readEmail();

export async function revokeGDriveAccess(): Promise<void> {
  await requireOwnerAtCounter('google_drive_off');
  await forgetTokens();
  await forgetEmail();
  await forgetPendingRequest();
  await getNativeGoogleSignin()
    ?.revokeAccess()
    .catch(() => undefined);
}

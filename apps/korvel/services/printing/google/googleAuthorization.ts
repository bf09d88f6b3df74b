import { buildSettings } from '@/platform/cloud/buildSettings';
import { request } from '@/platform/cloud/http';
import { supabase } from '@/platform/cloud/supabase';
import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { randomBytes, sha256Bytes, toHex } from '@/platform/values/crypto';
import { newUuid } from '@/platform/values/newUuid';
import type { GoogleDriveTokens } from './googleTokens';

// A browser asks Google on a page of Google's own, and comes back with a code that only it can turn into tokens.

const AUTHORIZATION = 'https://accounts.google.com/o/oauth2/v2/auth';
const TOKENS = 'https://oauth2.googleapis.com/token';
export const SCOPES = {
  drive: 'https://www.googleapis.com/auth/drive.file',
  gmail: 'https://www.googleapis.com/auth/gmail.send',
  calendar: 'https://www.googleapis.com/auth/calendar.events',
  email: 'email',
} as const;

/** The facts that a request keeps while it waits for Google's answer. */
export interface PendingPlace {
  verifier: string;
  state: string;
}
const HOUSE: PendingPlace = {
  verifier: 'korvel.gdrive.pkce.verifier.v1',
  state: 'korvel.gdrive.oauth.state.v1',
};
const FIRM = 'tovani.google.connect.business-id.v1';
const RETURN_PATH = 'korvel.google.connect.return-path.v1';

/** The law firms' edition has an account of its own, whose tokens stay with the firm's workspace. */
function isTovaniGoogleFlow(): boolean {
  const { tovani } = buildSettings;
  if (!webPage) return false;
  return webPage.origin() === tovani.webAppBaseUrl || webPage.path().startsWith('/tovani');
}

export const getGoogleClientId = (): string =>
  (isTovaniGoogleFlow() ? buildSettings.tovani.googleClientId : buildSettings.googleClientIds.web) ?? '';

export const isGDriveConfigured = (): boolean => getGoogleClientId() !== '';

const googleTokenEndpoint = () =>
  isTovaniGoogleFlow() ? `${buildSettings.tovani.tokenServiceUrl ?? ''}/api/tovani/google/token` : TOKENS;

/** The address to which Google sends the browser back; empty outside of one. */
export function getRedirectUri(returnPath = ''): string {
  if (!webPage) return '';
  const isFirm =
    webPage.path().replace(/\/+$/, '') === '/tovani/gdrive-callback' || returnPath.startsWith('/tovani');
  return `${webPage.origin()}/${isFirm ? 'tovani' : 'korvel'}/gdrive-callback`;
}

const base64Url = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replace(/=+$/, '');

async function createPkcePair() {
  const verifier = toHex(randomBytes(48));
  return { verifier, challenge: base64Url(await sha256Bytes(new TextEncoder().encode(verifier))) };
}

/** Takes the place of an earlier request that is still under way. */
export async function buildAuthUrl(
  state = newUuid(),
  redirectUri = getRedirectUri(),
  place = HOUSE,
): Promise<string> {
  const { verifier, challenge } = await createPkcePair();
  await keyValueStore.write({
    set: [
      [place.verifier, verifier],
      [place.state, state],
    ],
  });
  const { drive, gmail, calendar, email } = SCOPES;
  const others = redirectUri.includes('/tovani/') ? [gmail] : place === HOUSE ? [gmail, calendar] : [];
  const scopes = [drive, ...others, email];
  const query = new URLSearchParams({
    client_id: getGoogleClientId(),
    redirect_uri: redirectUri,
    response_type: 'code',
    scope: scopes.join(' '),
    access_type: 'offline',
    prompt: 'consent',
    state,
    code_challenge: challenge,
    code_challenge_method: 'S256',
  });
  return `${AUTHORIZATION}?${query}`;
}

/** The firm's workspace has the tokens. */
export interface TovaniConnectionResult {
  connected: true;
  email: string | null;
}

export const isTovaniConnectionResult = (
  result: GoogleDriveTokens | TovaniConnectionResult,
): result is TovaniConnectionResult => 'connected' in result;

export const forgetPendingRequest = (place = HOUSE): Promise<void> =>
  keyValueStore.write({ remove: [place.verifier, place.state] });

async function connectFirm(code: string, verifier: string): Promise<TovaniConnectionResult> {
  const firm = await keyValueStore.getItem(FIRM);
  if (!supabase) throw new Error('The shared workspace service is not configured.');
  const { data } = await supabase.auth.getSession();
  if (!firm || !data.session) {
    throw new Error('The firm workspace session expired. Return to Tovani and connect Google Drive again.');
  }
  try {
    const answer = await request(googleTokenEndpoint(), {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${data.session.access_token}`,
        'Content-Type': 'application/json',
      },
      body: JSON.stringify({ code, code_verifier: verifier, business_id: firm }),
    });
    if (!answer.ok) throw new Error(`Google auth failed: ${await answer.text()}`);
    const { connected, email } = (await answer.json()) as { connected?: boolean; email?: string };
    if (connected) return { connected, email: email ?? null };
    throw new Error('Google Drive connection was not confirmed by the workspace server.');
  } finally {
    await keyValueStore.write({ remove: [HOUSE.verifier, HOUSE.state, FIRM] });
  }
}

export interface TokenAnswer {
  access_token: string;
  refresh_token?: string;
  expires_in: number;
}

export const askForTokens = (fields: Readonly<Record<string, string>>): Promise<Response> =>
  request(googleTokenEndpoint(), {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(fields).toString(),
  });

/** Nobody but whoever asked can use the code that Google sent back. */
export async function exchangeCode(
  code: string,
  redirectUri: string,
  state: string | undefined,
  place = HOUSE,
): Promise<GoogleDriveTokens | TovaniConnectionResult> {
  const [verifier, expected] = await Promise.all([
    keyValueStore.getItem(place.verifier),
    keyValueStore.getItem(place.state),
  ]);
  if (!redirectUri || !verifier || !expected || state !== expected) {
    throw new Error('Google authorization could not be verified. Please connect again.');
  }
  if (isTovaniGoogleFlow()) return connectFirm(code, verifier);
  await forgetPendingRequest(place);
  const answer = await askForTokens({
    code,
    client_id: getGoogleClientId(),
    grant_type: 'authorization_code',
    redirect_uri: redirectUri,
    code_verifier: verifier,
  });
  if (!answer.ok) throw new Error(`Google auth failed: ${await answer.text()}`);
  const { access_token, refresh_token = '', expires_in } = (await answer.json()) as TokenAnswer;
  return {
    accessToken: access_token,
    refreshToken: refresh_token,
    expiresAt: Date.now() + expires_in * 1000,
  };
}

export const keepGoogleConnectReturnPath = (path: string): Promise<void> =>
  keyValueStore.setItem(RETURN_PATH, path);

/** Answers the place in the app from which the connection was asked for. */
export async function readGoogleConnectReturnPath(): Promise<string | null> {
  const path = await keyValueStore.getItem(RETURN_PATH);
  // The path comes from the store of a page: it may lead nowhere but into the app.
  return path?.startsWith('/') && !path.startsWith('//') ? path : null;
}

/** Told once. */
export async function consumeGoogleConnectReturnPath(): Promise<string | null> {
  const path = await readGoogleConnectReturnPath();
  await keyValueStore.removeItem(RETURN_PATH);
  return path;
}

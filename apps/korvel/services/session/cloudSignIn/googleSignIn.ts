import type { AuthSession, AuthUser } from '@supabase/supabase-js';
import { isPasswordlessOwner, keepPasswordlessOwner } from '@/apps/korvel/offline/session/keptOwnerAccounts';
import {
  GoogleCancelledError,
  GoogleProviderDisabledError,
  isLikelyNetworkAuthError,
  normalizeAuthError,
  SignInBegunElsewhereError,
  SignInDeclinedError,
  UsedLinkError,
} from '@/apps/korvel/services/cloud/authErrors';
import { requireCloud } from '@/apps/korvel/services/cloud/requireCloud';
import { completePendingAuthSession, openAuthSession } from '@/platform/cloud/authBrowser';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { request } from '@/platform/cloud/http';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { KORVEL_NATIVE_AUTH_CALLBACK, resolveKorvelWebAuthCallback } from './authCallbacks';

const SCOPES = 'openid email profile';
const NO_SESSION = 'Session not established after sign-in. Please try again.';

// A sign-in window that has come back to the app hands over its answer and closes.
completePendingAuthSession();

/** The callback's parameters stand in its query or behind its "#". */
export function readCallback(callbackUrl: string): (name: string) => string | null {
  const { searchParams, hash } = new URL(callbackUrl);
  const fragment = new URLSearchParams(hash.slice(1));
  return (name) => searchParams.get(name) ?? fragment.get(name);
}

export interface OAuthCallback {
  callbackUrl?: string;
  code?: string;
  /** Asked before whoever comes back takes the place of whoever is signed in. */
  mayEnter?: (user: AuthUser) => Promise<boolean>;
}

/** Whom the tokens belong to. This device's own sign-in stands as it was. */
async function readArrival(tokens: Pick<AuthSession, 'access_token' | 'refresh_token'>) {
  const { auth } = await requireCloud();
  const { data, error } = await auth.getUser(tokens.access_token);
  if (error) throw normalizeAuthError(error);
  return { ...tokens, user: data.user };
}

/** The cloud is down, busy or out of reach, and may take the same code later. */
const isUnanswered = (error: unknown) =>
  isLikelyNetworkAuthError(error) || (error instanceof Error && error.name === 'AuthRetryableFetchError');

async function enter(
  arrival: Awaited<ReturnType<typeof readArrival>>,
  mayEnter: OAuthCallback['mayEnter'],
): Promise<AuthSession> {
  const { auth } = await requireCloud();
  const { access_token, refresh_token, user } = arrival;
  if (mayEnter && !(await mayEnter(user))) {
    await auth.admin.signOut(access_token, 'local').catch(() => undefined);
    throw new SignInDeclinedError();
  }
  await keepPasswordlessOwner();
  const { data, error } = await auth.setSession({ access_token, refresh_token });
  if (error) throw normalizeAuthError(error);
  if (data.session) return data.session;
  throw new Error(NO_SESSION);
}

/** This browser has no secret for the code, or that of another sign-in. */
const begunElsewhere: ReadonlySet<string | undefined> = new Set([
  'pkce_code_verifier_not_found',
  'bad_code_verifier',
]);

/** A code works once. What it brought waits here while the connection keeps it from being entered. */
const arrived = new Map<string, AuthSession>();

async function enterWithCode(code: string, mayEnter: OAuthCallback['mayEnter']): Promise<AuthSession> {
  const { exchangeSignInCode } = await import('@/platform/cloud/signInCode');
  const waiting = arrived.get(code);
  const { session, error } = waiting ? { session: waiting } : await exchangeSignInCode(code);
  if (session) {
    arrived.set(code, session);
    const entered = await enter(session, mayEnter).catch((failure) => {
      if (!isUnanswered(failure)) arrived.delete(code);
      throw failure;
    });
    arrived.delete(code);
    return entered;
  }
  if (isUnanswered(error)) throw error;
  // The same callback may have come before, which used the code.
  const stored = await readStoredAuthSession().catch(() => null);
  if (stored && !isPasswordlessOwner(stored.user)) return stored;
  if (error && begunElsewhere.has(error.code)) throw new SignInBegunElsewhereError(error.message);
  if (error?.code?.startsWith('flow_state_')) throw new UsedLinkError();
  throw normalizeAuthError(error);
}

/** A phone brings one callback to the page that waits for it and, as a link, to the callback's own page. */
const entering = new Map<string, Promise<AuthSession>>();

/** Turns what the provider sent back into this device's session. */
export async function completeGoogleOAuthCallback(input: OAuthCallback): Promise<AuthSession> {
  await requireCloud();
  const parameter = input.callbackUrl ? readCallback(input.callbackUrl) : () => null;
  const refusal = parameter('error');
  if (refusal === 'access_denied') throw new GoogleCancelledError();
  if (refusal) throw new Error(parameter('error_description') ?? refusal);

  const code = input.code || parameter('code');
  if (code) {
    const entry = entering.get(code) ?? enterWithCode(code, input.mayEnter);
    entering.set(code, entry);
    return entry.finally(() => entering.delete(code));
  }
  const [access_token, refresh_token] = [parameter('access_token'), parameter('refresh_token')];
  if (access_token && refresh_token) {
    return enter(await readArrival({ access_token, refresh_token }), input.mayEnter);
  }
  const stored = await readStoredAuthSession().catch((error) => {
    throw normalizeAuthError(error);
  });
  if (stored) return stored;
  throw new Error(NO_SESSION);
}

export async function isGoogleProviderEnabled(): Promise<boolean> {
  const { supabaseUrl, supabaseKey } = buildSettings;
  if (!supabaseUrl || !supabaseKey) return false;
  try {
    const response = await request(`${supabaseUrl}/auth/v1/settings`, { headers: { apikey: supabaseKey } });
    if (!response.ok) return false;
    const settings = (await response.json()) as { external?: { google?: unknown } };
    return settings.external?.google === true;
  } catch {
    return false;
  }
}

/** The browser leaves for the provider's page and comes back to the callback address. */
export async function signInWithGoogleWeb(
  options: { loginHint?: string; redirectTo?: string } = {},
): Promise<{ url: string | null }> {
  const { auth } = await requireCloud();
  if (!(await isGoogleProviderEnabled())) throw new GoogleProviderDisabledError();
  const hint = options.loginHint?.trim();
  const { data, error } = await auth.signInWithOAuth({
    provider: 'google',
    options: {
      scopes: SCOPES,
      redirectTo: resolveKorvelWebAuthCallback(options.redirectTo),
      queryParams: { prompt: 'select_account', ...(hint && { login_hint: hint }) },
    },
  });
  if (error) throw normalizeAuthError(error);
  return data;
}

/** Opens Google's page in a browser of the app's own. Answers the address with which it comes back. */
export async function askGoogleOnPhone(): Promise<string> {
  const { auth } = await requireCloud();
  if (!(await isGoogleProviderEnabled())) throw new GoogleProviderDisabledError();
  const { data, error } = await auth.signInWithOAuth({
    provider: 'google',
    options: {
      scopes: SCOPES,
      redirectTo: KORVEL_NATIVE_AUTH_CALLBACK,
      queryParams: { prompt: 'select_account' },
      skipBrowserRedirect: true,
    },
  });
  if (error) throw normalizeAuthError(error);
  if (!data.url) throw new Error('No OAuth URL returned from Supabase.');
  const result = await openAuthSession(data.url, KORVEL_NATIVE_AUTH_CALLBACK);
  if (result.type !== 'success') throw new GoogleCancelledError();
  return result.url;
}

export async function signInWithGoogleNative(mayEnter?: OAuthCallback['mayEnter']): Promise<void> {
  await completeGoogleOAuthCallback({ callbackUrl: await askGoogleOnPhone(), mayEnter });
}

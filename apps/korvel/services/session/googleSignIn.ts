import type { AuthSession } from '@supabase/supabase-js';
import { completePendingAuthSession, openAuthSession } from '@/platform/authBrowser';
import { buildSettings } from '@/platform/buildSettings';
import { request } from '@/platform/http';
import { readStoredAuthSession } from '@/platform/storedAuthSession';
import { KORVEL_NATIVE_AUTH_CALLBACK, resolveKorvelWebAuthCallback } from './authCallbacks';
import { GoogleProviderDisabledError, normalizeAuthError } from './authErrors';
import { isPasswordlessOwner, keepPasswordlessOwner } from './keptOwnerAccounts';
import { requireCloud } from './requireCloud';

const SCOPES = 'openid email profile';

// A sign-in window that has come back to the app hands over its answer and closes.
completePendingAuthSession();

/** The callback's parameters stand in its query or behind its "#". */
function readCallback(callbackUrl: string): (name: string) => string | null {
  const { searchParams, hash } = new URL(callbackUrl);
  const fragment = new URLSearchParams(hash.slice(1));
  return (name) => searchParams.get(name) ?? fragment.get(name);
}

/** Turns what the provider sent back into this device's session. */
export async function completeGoogleOAuthCallback(input: {
  callbackUrl?: string;
  code?: string;
}): Promise<AuthSession> {
  const { auth } = await requireCloud();
  const parameter = input.callbackUrl ? readCallback(input.callbackUrl) : () => null;
  const refusal = parameter('error');
  if (refusal === 'access_denied') throw new Error('Google sign-in was cancelled.');
  if (refusal) throw new Error(parameter('error_description') ?? refusal);

  const code = input.code || parameter('code');
  const [access_token, refresh_token] = [parameter('access_token'), parameter('refresh_token')];
  await keepPasswordlessOwner();
  if (code) {
    const { data, error } = await auth.exchangeCodeForSession(code);
    if (!error) return data.session;
    // The same callback may have come twice, and the first one has used the code.
    const stored = await readStoredAuthSession().catch(() => null);
    if (stored && !isPasswordlessOwner(stored.user)) return stored;
    throw normalizeAuthError(error);
  }
  if (access_token && refresh_token) {
    const { data, error } = await auth.setSession({ access_token, refresh_token });
    if (error) throw normalizeAuthError(error);
    if (data.session) return data.session;
  }
  const stored = await readStoredAuthSession().catch((error) => {
    throw normalizeAuthError(error);
  });
  if (stored) return stored;
  throw new Error('Session not established after sign-in. Please try again.');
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

export async function signInWithGoogleNative(): Promise<void> {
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
  if (result.type !== 'success') throw new Error('Google sign-in was cancelled.');
  await completeGoogleOAuthCallback({ callbackUrl: result.url });
}

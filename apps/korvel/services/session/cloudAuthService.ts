/*
 * Answers the calls of a cloud sign-in with fixed results: nothing here sends a request, reads
 * storage or keeps state between calls. Signing in or up resolves with neither user nor session,
 * and the questions about an active session get null or false. Callers therefore have to look at
 * the result, as a resolved promise does not mean that somebody is signed in.
 */
import type { AuthSession, AuthUser } from '@supabase/supabase-js';

export type { AuthSession, AuthUser } from '@supabase/supabase-js';

export const KORVEL_PRODUCTION_AUTH_CALLBACK = '';
export const KORVEL_NATIVE_AUTH_CALLBACK = 'korvel://korvel/auth-callback';

export interface AuthResult {
  user: AuthUser | null;
  session: AuthSession | null;
}

export async function signInWithEmail(_email: string, _password: string): Promise<AuthResult> {
  return { user: null, session: null };
}
export async function signUpWithEmail(
  _email: string,
  _password: string,
  _fullName: string,
): Promise<AuthResult> {
  return { user: null, session: null };
}
/**
 * The return type leaves no room for null, so a rejection is how a caller learns that there is no
 * session.
 */
export async function ensureAnonymousOwnerSession(): Promise<AuthSession> {
  throw new Error('Passwordless owner session could not be created.');
}
export async function sendPasswordReset(_email: string): Promise<unknown> {
  return undefined;
}
export async function resetPasswordWithRecoveryCode(
  _email: string,
  _code: string,
  _password: string,
): Promise<void> {}
export async function updateCurrentUserPassword(_password: string): Promise<AuthUser> {
  throw new Error('');
}
export async function resendSignupVerification(_email: string): Promise<unknown> {
  return undefined;
}
export async function getCurrentAuthSession(): Promise<AuthSession | null> {
  return null;
}
export async function hasActiveSupabaseSession(): Promise<boolean> {
  return false;
}
/**
 * The expected account is not looked at: the answer is false for whomever is asked about.
 */
export async function hasMatchingActiveSupabaseSession(_expected: {
  email?: string;
  userId?: string;
}): Promise<boolean> {
  return false;
}
export async function signOutCurrentUser(): Promise<void> {}
export async function completeGoogleOAuthCallback(_input: {
  callbackUrl?: string;
  code?: string;
}): Promise<AuthSession> {
  throw new Error('');
}
export async function isGoogleProviderEnabled(): Promise<boolean> {
  return false;
}
export async function signInWithGoogleWeb(
  _options: { loginHint?: string; redirectTo?: string } = {},
): Promise<{ url: string | null }> {
  return { url: null };
}
export async function signInWithGoogleNative(): Promise<void> {}
/**
 * Only a missing redirectTo falls back to the constant; a given address is returned unchanged.
 */
export function resolveKorvelWebAuthCallback(redirectTo?: string): string {
  return redirectTo ?? KORVEL_PRODUCTION_AUTH_CALLBACK;
}

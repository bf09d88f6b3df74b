import type { AuthSession, AuthUser } from '@supabase/supabase-js';
import { isPasswordlessOwner, keepPasswordlessOwner } from '@/apps/korvel/offline/session/keptOwnerAccounts';
import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import {
  clearVerifiedKorvelSession,
  markExplicitKorvelLogout,
} from '@/apps/korvel/offline/session/verifiedSession';
import { EmailVerificationPendingError, normalizeAuthError } from '@/apps/korvel/services/cloud/authErrors';
import { tillOf } from '@/apps/korvel/services/cloud/cloudSession';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { requireCloud } from '@/apps/korvel/services/cloud/requireCloud';
import { markPerf, measurePerf } from '@/platform/app/perf';
import { openCloud } from '@/platform/cloud/openCloud';
import { readStoredAuthSession, replaceStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { withinTime } from '@/platform/values/withinTime';
import { KORVEL_PRODUCTION_AUTH_CALLBACK } from './authCallbacks';

export type { AuthSession, AuthUser } from '@supabase/supabase-js';

export const KORVEL_UAT_EMAIL_KEY = 'korvel.uat.email.v1';
export const KORVEL_UAT_ROLE_KEY = 'korvel.uat.role.v1';

/** A cloud that takes longer is as good as none to a person who waits for their till. */
const RENEWAL_MS = 10_000;

const ANSWER_MS = 20_000;

/** Waits only so long for a request that a person watches: nobody looks at a busy button for a minute. */
const answered = <T>(request: PromiseLike<T>): Promise<T> =>
  withinTime(request, ANSWER_MS, 'The online service did not answer. Check the connection and try again.');

export interface AuthResult {
  user: AuthUser | null;
  /** None while the account waits for its e-mail to be confirmed. */
  session: AuthSession | null;
}

export async function signInWithEmail(email: string, password: string): Promise<AuthResult> {
  const cloud = await requireCloud();
  await keepPasswordlessOwner();
  const { data, error } = await cloud.auth.signInWithPassword({ email: tidyEmail(email), password });
  if (error) throw normalizeAuthError(error);
  if (data.user && !data.session) throw new EmailVerificationPendingError();
  return data;
}

export async function signUpWithEmail(
  email: string,
  password: string,
  fullName: string,
): Promise<AuthResult> {
  const cloud = await requireCloud();
  await keepPasswordlessOwner();
  const options = { data: { fullName }, emailRedirectTo: KORVEL_PRODUCTION_AUTH_CALLBACK };
  const { data, error } = await cloud.auth.signUp({ email, password, options });
  if (error) throw error;
  return data;
}

/** The account of an owner who gave neither e-mail nor password. */
export async function ensureAnonymousOwnerSession(): Promise<AuthSession> {
  const cloud = await requireCloud();
  const stored = await readStoredAuthSession();
  if (stored?.user && !tillOf(stored.user)) return stored;
  const metadata = { korvelRole: 'owner', accountType: 'passwordless_installation' };
  const { data, error } = await cloud.auth.signInAnonymously({ options: { data: metadata } });
  if (!error && data.session?.user) return data.session;
  throw normalizeAuthError(error ?? new Error('Passwordless owner session could not be created.'));
}

async function askAccountRecovery(body: Record<string, string>): Promise<unknown> {
  const cloud = await requireCloud();
  const { data, error } = await answered(cloud.functions.invoke('korvel-account-recovery', { body }));
  const refusal: unknown = typeof data === 'object' && data !== null && 'error' in data ? data.error : null;
  if (error || refusal) throw normalizeAuthError(refusal || error || new Error('account_recovery_failed'));
  return data;
}

export function sendPasswordReset(email: string): Promise<unknown> {
  return askAccountRecovery({ action: 'request', email: tidyEmail(email) });
}

/** Signs this device out of the cloud, so that the person proves the new password. */
export async function resetPasswordWithRecoveryCode(
  email: string,
  code: string,
  password: string,
): Promise<void> {
  await askAccountRecovery({ action: 'verify', email: tidyEmail(email), code: code.trim(), password });
  await endCloudSession().catch(() => undefined);
}

export async function updateCurrentUserPassword(password: string): Promise<AuthUser> {
  const cloud = await requireCloud();
  const { data, error } = await answered(cloud.auth.updateUser({ password }));
  if (!error) return data.user;
  // If the new password is the old one, its owner can log in with it: that is no failure.
  const known = error.code === 'same_password' && (await readStoredAuthSession())?.user;
  if (!known) throw normalizeAuthError(error);
  return known;
}

export async function resendSignupVerification(email: string): Promise<unknown> {
  const cloud = await requireCloud();
  const options = { emailRedirectTo: KORVEL_PRODUCTION_AUTH_CALLBACK };
  const request = cloud.auth.resend({ type: 'signup', email: tidyEmail(email), options });
  const { data, error } = await answered(request);
  if (error) throw normalizeAuthError(error);
  return data;
}

const isExpired = ({ expires_at }: AuthSession) => Boolean(expires_at && expires_at * 1000 <= Date.now());

/** A cloud that is down, busy or out of reach has refused nobody. */
function isRefusal(error: unknown): boolean {
  const status = error instanceof Error && 'status' in error ? error.status : undefined;
  return status === 400 || status === 401 || status === 403;
}

/**
 * The cloud sign-in of this device, renewed when it has run out. Without an answer from the cloud the old one
 * stands: whoever works offline goes on working.
 */
export async function getCurrentAuthSession(): Promise<AuthSession | null> {
  const stored = await measurePerf('supabase.auth.getSession', readStoredAuthSession).catch((error) => {
    throw normalizeAuthError(error);
  });
  if (!stored || !isExpired(stored)) return stored;
  markPerf('supabase.auth.session-expired');
  if (peekDeviceOnline() === false) return stored;
  try {
    const { auth } = await requireCloud();
    const { data, error } = await measurePerf('supabase.auth.refreshSession', () =>
      withinTime(auth.refreshSession(stored), RENEWAL_MS, 'Renewing the login: timeout.'),
    );
    if (error) throw error;
    return data.session;
  } catch (error) {
    if (!isRefusal(error)) return stored;
    // Another tab of this browser may have renewed the session first, which makes this one's token a used
    // one.
    const current = await readStoredAuthSession().catch(() => null);
    if (current && !isExpired(current)) return current;
    await endCloudSession().catch(() => undefined);
    await clearVerifiedKorvelSession();
    throw normalizeAuthError(error);
  }
}

export async function hasActiveSupabaseSession(): Promise<boolean> {
  const stored = await readStoredAuthSession().catch(() => null);
  return Boolean(stored?.user);
}

/**
 * Ends the session of this device and of no other. The device forgets it first, so that a sign-out also holds
 * without a network; the cloud is told when it can be reached.
 */
export async function endCloudSession(): Promise<void> {
  const stored = await readStoredAuthSession().catch(() => null);
  await keepPasswordlessOwner();
  await replaceStoredAuthSession(null);
  const cloud = await openCloud();
  if (!cloud) return;
  const { error } = await cloud.auth.signOut({ scope: 'local' });
  if (stored && !isPasswordlessOwner(stored.user)) {
    cloud.auth.admin.signOut(stored.access_token, 'local').catch(() => undefined);
  }
  if (error) throw error;
}

export async function signOutCurrentUser(): Promise<void> {
  await markExplicitKorvelLogout().catch(() => undefined);
  try {
    await keyValueStore.write({ remove: [KORVEL_UAT_EMAIL_KEY, KORVEL_UAT_ROLE_KEY] });
  } finally {
    await endCloudSession();
  }
}

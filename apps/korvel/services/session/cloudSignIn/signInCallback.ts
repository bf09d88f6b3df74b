import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { hasLeftPlaces } from '@/apps/korvel/offline/sync/leftPlaces';
import {
  SignInBegunElsewhereError,
  SignInDeclinedError,
  UsedLinkError,
} from '@/apps/korvel/services/cloud/authErrors';
import { mayTakeDeviceOver } from '@/apps/korvel/services/session/accounts/accountSwitch';
import {
  assertKorvelAccountAllowed,
  KorvelAuthBlockedError,
} from '@/apps/korvel/services/session/accounts/localAccounts';
import { reconnectExpectedWorkspaceAfterAuth } from '@/apps/korvel/services/session/accounts/workspaceReconnect';
import {
  recordFailedLogin,
  recordLogin,
  sendWhatIsLeft,
  takeCashierSeat,
  turnAway,
} from '@/apps/korvel/services/session/login/loginAttempt';
import { mapLoginError } from '@/apps/korvel/services/session/login/loginErrors';
import {
  classifyUserFacingError,
  UserActionError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { type AuthSession, type AuthUser, signOutCurrentUser } from './cloudAuthService';
import { completeGoogleOAuthCallback, readCallback } from './googleSignIn';
import { type AcceptedInvitation, answerInvitation } from './invitationAnswer';
import { resolveArrival, routeOfArrival } from './signInArrival';

type Read = (name: string) => string | null;

const answers = ['code', 'access_token', 'refresh_token', 'error', 'error_description'];

/** The law firm's edition has invitations of its own, which must lead to the firm and nowhere else. */
async function enterLawFirm(user: AuthUser, invitation: AcceptedInvitation | null): Promise<string> {
  if (!invitation?.accepted || invitation.workspaceApp !== 'tovani') {
    throw new UserActionError(
      'This firm invitation could not be matched to an active workspace. Ask the firm owner to resend it.',
    );
  }
  await reconnectExpectedWorkspaceAfterAuth({
    userId: user.id,
    email: user.email ?? '',
    businessId: String(invitation.businessId ?? ''),
    branchId: String(invitation.branchId ?? ''),
    businessVertical: 'lawfirm',
  });
  return '/tovani/accept-invitation';
}

async function openFor(user: AuthUser, parameter: Read): Promise<string> {
  // Who lost their place may have been invited back.
  const invitation = await answerInvitation(tidyEmail(user.email ?? ''));
  try {
    await assertKorvelAccountAllowed(user.email ?? '', user.user_metadata);
  } catch (blocked) {
    await recordFailedLogin(user.email, mapLoginError(blocked), 'blocked');
    await turnAway();
    throw blocked;
  }
  if (parameter('workspaceApp') === 'tovani') return enterLawFirm(user, invitation);
  const destination = await resolveArrival(user, invitation);
  if (hasLeftPlaces()) void sendWhatIsLeft();
  const session = destination.type === 'dashboard' ? await loadVerifiedKorvelSession() : null;
  if (session) await takeCashierSeat(session);
  await recordLogin({ ...session, email: user.email }, 'Login by Google or email link successful.');
  const isForLawFirm = invitation?.accepted && invitation.workspaceApp === 'tovani';
  return destination.type === 'dashboard' && isForLawFirm ? '/tovani/dashboard' : routeOfArrival(destination);
}

async function finish(callbackUrl: string): Promise<string> {
  const parameter = readCallback(callbackUrl);
  const refusal = parameter('error');
  if (parameter('error_code') === 'otp_expired') throw new UsedLinkError();
  if (refusal === 'access_denied') return '/korvel/login';
  if (refusal) throw new Error(parameter('error_description') ?? refusal);
  if (!isSupabaseConfigured) throw new Error('Supabase is not configured on this device.');
  if (!answers.some(parameter)) {
    throw new UserActionError(
      'Google returned to Korvel without a sign-in code. Go back to Korvel and log in with your email and password.',
    );
  }
  const before = await readStoredAuthSession().catch(() => null);
  let session: AuthSession;
  try {
    session = await completeGoogleOAuthCallback({ callbackUrl, mayEnter: mayTakeDeviceOver });
  } catch (failure) {
    // Back to the work of whoever stays signed in.
    if (failure instanceof SignInDeclinedError) return '/korvel';
    throw failure;
  }
  const { user, access_token } = session;
  if (parameter('type')?.toLowerCase() !== 'recovery') return openFor(user, parameter);
  // The new password is proven by a login. A link that signed nobody in signs nobody out.
  if (access_token !== before?.access_token) await signOutCurrentUser().catch(() => undefined);
  return `/korvel/forgot-password?email=${encodeURIComponent(user.email ?? '')}`;
}

/** A phone brings one callback to the page that waits for it and, as a link, to the callback's own page. */
const finishing = new Map<string, Promise<string>>();

/** Signs in whoever comes back from Google's page or from a link in an e-mail. Answers the route to show. */
export async function finishSignInCallback(callbackUrl: string): Promise<string> {
  const code = readCallback(callbackUrl)('code');
  if (!code) return finish(callbackUrl);
  const arrival = finishing.get(code) ?? finish(callbackUrl);
  finishing.set(code, arrival);
  return arrival.finally(() => finishing.delete(code));
}

export function describeCallbackFailure(failure: unknown): UserFacingError {
  if (failure instanceof KorvelAuthBlockedError) return mapLoginError(failure);
  if (failure instanceof SignInBegunElsewhereError) {
    return {
      kind: 'USER_ACTION_NEEDED',
      title: 'Log in to go on.',
      message:
        'This link was meant for another browser or app. If it came by email, your email is confirmed now.',
      recommendedAction: 'Log in with your email and password.',
    };
  }
  return classifyUserFacingError(failure, 'Sign-in could not complete. Please try again.');
}

/** Ends a sign-in that came half-way. Whoever worked on this device before it goes on working. */
export async function leaveFailedCallback(): Promise<void> {
  const saved = await loadVerifiedKorvelSession().catch(() => null);
  const stored = await readStoredAuthSession().catch(() => null);
  if (saved && (!stored || stored.user.id === saved.userId)) return;
  await signOutCurrentUser().catch(() => undefined);
}

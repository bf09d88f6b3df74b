import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { AuthNotConfiguredError } from '@/apps/korvel/services/cloud/authErrors';
import { requireCloud } from '@/apps/korvel/services/cloud/requireCloud';
import { answerInvitation } from '@/apps/korvel/services/session/cloudSignIn/invitationAnswer';
import { resolveArrival, routeOfArrival } from '@/apps/korvel/services/session/cloudSignIn/signInArrival';
import {
  classifyUserFacingError,
  createErrorReferenceId,
  UserActionError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import {
  acceptBusinessInvitation,
  requestKorvelPasswordReset,
  resendKorvelEmailVerification,
  resetKorvelPassword,
} from './localAccounts';

export type AuthActionMode = 'invite' | 'forgot' | 'reset' | 'verify';

export interface AuthActionEntry {
  email: string;
  password: string;
  invitationId: string;
}

/** The end of an action: a word on the page, or another page. */
export type AuthActionOutcome = { status: string } | { route: string };

const HOUR_SECONDS = 3600;
const linkMethods: ReadonlySet<string> = new Set(['otp', 'recovery', 'magiclink', 'invite', 'email/signup']);

export function validateNewPassword(password: string): string | undefined {
  if (!password) return 'Enter a new password.';
  if (password.length < 8) return 'Use at least 8 characters.';
  if (!/^[A-Za-z0-9]+$/.test(password)) {
    return 'Use only letters and numbers — no special characters or spaces.';
  }
  return undefined;
}

export function mapAuthActionError(failure: unknown): UserFacingError {
  if (failure instanceof AuthNotConfiguredError) {
    return {
      kind: 'SYSTEM_ISSUE',
      title: 'Online auth is not connected.',
      message: 'Password reset and email verification need production auth to be connected.',
      recommendedAction: 'Ask the administrator to connect production auth.',
      technicalDetails: 'Auth provider is not configured.',
      errorReferenceId: createErrorReferenceId('AUTH'),
    };
  }
  return classifyUserFacingError(failure, 'Request was not completed.');
}

/** A link in an e-mail proves who somebody is; a till that was left open does not. */
async function cameByLink(): Promise<boolean> {
  const { auth } = await requireCloud();
  const { data, error } = await auth.getClaims();
  if (error) throw error;
  const { amr = [], iat = 0 } = data?.claims ?? {};
  return amr.some(
    (entry) =>
      typeof entry === 'object' && linkMethods.has(entry.method) && iat - entry.timestamp < HOUR_SECONDS,
  );
}

async function resetPassword(password: string): Promise<AuthActionOutcome> {
  if (isSupabaseConfigured && !(await cameByLink())) {
    throw new UserActionError(
      'Open the link in your reset email on this device first, or use "Forgot password?" on the login page.',
    );
  }
  await resetKorvelPassword(password);
  return { status: 'Password updated. You can log in again.' };
}

/**
 * The cloud lets in whoever is signed in with the invited address. Anybody else is remembered here, and let in when they
 * log in.
 */
async function acceptInvitation(invitationId: string, email: string): Promise<AuthActionOutcome> {
  const user = (await readStoredAuthSession().catch(() => null))?.user;
  const isInvited = user?.email !== undefined && tidyEmail(user.email) === tidyEmail(email);
  const answer = isInvited ? await answerInvitation(user.email ?? '', true) : null;
  if (isInvited && !answer) {
    throw new Error('The invitation could not be sent. Check the connection and try again.');
  }
  if (answer?.declined) return { route: '/korvel' };
  if (isInvited && answer?.accepted) {
    await acceptBusinessInvitation(invitationId, email).catch(() => undefined);
    return { route: await routeOfArrival(await resolveArrival(user, answer)) };
  }
  await acceptBusinessInvitation(invitationId, email);
  return { status: 'Invitation accepted on this device. It will sync when online.' };
}

export async function runAuthAction(
  mode: AuthActionMode,
  { email, password, invitationId }: AuthActionEntry,
): Promise<AuthActionOutcome> {
  switch (mode) {
    case 'forgot':
      await requestKorvelPasswordReset(email);
      return { status: 'Password reset email requested. Check your inbox when online.' };
    case 'reset':
      return resetPassword(password);
    case 'verify':
      await resendKorvelEmailVerification(email);
      return { status: 'Verification email requested. Check your inbox when online.' };
    case 'invite':
      return acceptInvitation(invitationId.trim(), email);
  }
}

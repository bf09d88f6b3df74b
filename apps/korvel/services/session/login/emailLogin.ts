import {
  AuthSessionExpiredError,
  EmailVerificationPendingError,
  InvalidLoginError,
  PasswordNotCheckableError,
} from '@/apps/korvel/services/cloud/authErrors';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import {
  assertKorvelAccountAllowed,
  KorvelAuthBlockedError,
  KorvelLoginAccessError,
} from '@/apps/korvel/services/session/accounts/localAccounts';
import {
  type ExpectedWorkspace,
  reconnectExpectedWorkspaceAfterAuth,
} from '@/apps/korvel/services/session/accounts/workspaceReconnect';
import {
  type AuthResult,
  type AuthUser,
  signInWithEmail,
  signOutCurrentUser,
  signUpWithEmail,
} from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import {
  type AcceptedInvitation,
  answerInvitation,
} from '@/apps/korvel/services/session/cloudSignIn/invitationAnswer';
import {
  finishWaitingWorkspace,
  resolveArrival,
} from '@/apps/korvel/services/session/cloudSignIn/signInArrival';
import { getKorvelSession, resolveKorvelRole } from '@/apps/korvel/services/session/korvelSession';
import { routeOfDestination } from '@/apps/korvel/services/session/launch/postAuthDestination';
import { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';
import { requirePendingOwner } from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { firstNameOf } from '@/platform/values/peopleNames';
import { withinTime } from '@/platform/values/withinTime';
import { keepLoginChoices, type LoginAttempt, recordLogin, takeCashierSeat } from './loginAttempt';
import { openOfflineSession } from './offlineLogin';
import { saveLocalPasswordVerifier } from './offlinePassword';

const SIGN_IN_MS = 15_000;
/** By then the client has given up its request: no answer signs anybody in who was told that they cannot log in. */
const LAST_ANSWER_MS = 45_000;
const TOO_LATE = 'Secure login took too long. Check the connection and try again.';

/** The cloud has answered, and its answer is no. */
const isRefusal = (error: unknown) =>
  error instanceof InvalidLoginError ||
  error instanceof EmailVerificationPendingError ||
  error instanceof KorvelAuthBlockedError;

/** This device holds nothing by which it could let them in itself. */
const needsCloud = (error: unknown) =>
  error instanceof PasswordNotCheckableError ||
  (error instanceof KorvelLoginAccessError && error.reason === 'local_owner_not_found');

/**
 * An owner who set up a business without a network has a password that the cloud has never heard of. Their first
 * login makes the account, with that password and no other.
 */
async function signIn(email: string, password: string): Promise<AuthResult> {
  try {
    return await signInWithEmail(email, password);
  } catch (error) {
    if (!(error instanceof InvalidLoginError)) throw error;
    const pending = await requirePendingOwner(email, password).catch(() => {
      throw error;
    });
    await signUpWithEmail(email, password, pending.ownerName);
    return signInWithEmail(email, password);
  }
}

async function reconnect(
  user: AuthUser,
  attempt: LoginAttempt,
  workspace: ExpectedWorkspace,
): Promise<string> {
  const email = user.email || attempt.email;
  const { businessId, branchId, businessVertical } = workspace;
  try {
    const { role } = await reconnectExpectedWorkspaceAfterAuth({ ...workspace, userId: user.id, email });
    await keepLoginChoices(attempt);
    const message = `Exact ${businessVertical} workspace reconnection successful.`;
    await recordLogin({ email, role, businessId, branchId }, message);
    if (attempt.returnRoute) return attempt.returnRoute;
    return editionOf(businessVertical).livesAt ?? getKorvelLandingRoute(role);
  } catch (error) {
    await signOutCurrentUser().catch(() => undefined);
    throw error;
  }
}

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() ? value.trim() : undefined);

async function enterWorkspace(user: AuthUser, attempt: LoginAttempt): Promise<string> {
  const email = user.email || attempt.email;
  const metadata: Readonly<Record<string, unknown>> = user.user_metadata ?? {};
  const session = await getKorvelSession().catch(() => null);
  const role = session?.role ?? resolveKorvelRole(email, metadata.korvelRole);
  if (session) {
    const firstName =
      session.firstName ?? firstNameOf(textOf(metadata.first_name) ?? textOf(metadata.full_name));
    const entered = { ...session, email, firstName };
    await keepLoginChoices(attempt);
    await enterWorkplace(entered);
    await takeCashierSeat(entered);
  }
  await recordLogin({ ...session, email, role: role ?? undefined }, 'Production login successful.');
  return attempt.returnRoute ?? (role ? getKorvelLandingRoute(role) : '/korvel/dashboard');
}

async function findWorkspace(
  user: AuthUser,
  attempt: LoginAttempt,
  invitation: AcceptedInvitation | null,
): Promise<string> {
  const { email, expectedWorkspace } = attempt;
  if (expectedWorkspace) {
    await finishWaitingWorkspace(email, expectedWorkspace);
    return reconnect(user, attempt, expectedWorkspace);
  }

  const destination = await resolveArrival({ ...user, email: user.email || email }, invitation);
  if (destination.type === 'dashboard') return enterWorkspace(user, attempt);
  await keepLoginChoices(attempt);
  await recordLogin({ email }, `Production login successful (${destination.type}).`);
  return routeOfDestination(destination);
}

/**
 * Waits on for the cloud's answer when somebody cannot log in without it. The cloud may only be slow: a
 * cashier on a busy line was told that they had never logged in here.
 */
function lastAnswer(signingIn: Promise<AuthResult>, refusal: unknown): Promise<AuthResult> {
  if (!needsCloud(refusal)) throw refusal;
  return withinTime(signingIn, LAST_ANSWER_MS, TOO_LATE).catch((late) => {
    throw isRefusal(late) ? late : refusal;
  });
}

/** Logs in to the cloud or, while it cannot be reached, to what this device holds. Answers the route to show. */
export async function openProductionSession(attempt: LoginAttempt): Promise<string> {
  const { email, password, expectedWorkspace } = attempt;
  if (!isSupabaseConfigured) return openOfflineSession(attempt);
  const signingIn = signIn(email, password);
  let signedIn: AuthResult;
  try {
    signedIn = await withinTime(signingIn, SIGN_IN_MS, TOO_LATE);
  } catch (error) {
    if (isRefusal(error) || attempt.returnRoute) throw error;
    const offline = await openOfflineSession(attempt).catch((refusal) => lastAnswer(signingIn, refusal));
    if (typeof offline === 'string') return offline;
    signedIn = offline;
  }
  const user = signedIn.session?.user ?? signedIn.user;
  // Who lost their place may have been invited back.
  const invitation = expectedWorkspace ? null : await answerInvitation(email);
  await assertKorvelAccountAllowed(user?.email || email, user?.user_metadata);
  if (!user?.id) throw new AuthSessionExpiredError();

  // A browser takes its time for this one.
  const keeping = saveLocalPasswordVerifier(email, password).catch(() => undefined);
  const route = await findWorkspace(user, attempt, invitation);
  await keeping;
  return route;
}

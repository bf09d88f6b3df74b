import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  loadExpiredOwner,
  loadVerifiedKorvelSession,
  reopenExpiredOwner,
} from '@/apps/korvel/offline/session/verifiedSession';
import { PasswordNotCheckableError } from '@/apps/korvel/services/cloud/authErrors';
import { slowWrongTries } from '@/apps/korvel/services/pins/pinLock';
import {
  assertKnownAccountAllowed,
  KorvelLoginAccessError,
} from '@/apps/korvel/services/session/accounts/localAccounts';
import { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';
import {
  enterPendingLocalWorkspace,
  loadPendingLocalAccount,
  syncPendingLocalAccount,
} from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import { setSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { keepLoginChoices, type LoginAttempt, recordLogin, takeCashierSeat } from './loginAttempt';
import { hasLocalPasswordVerifier, verifyLocalPassword } from './offlinePassword';

async function requirePassword({ email, password }: LoginAttempt): Promise<void> {
  if (!(await hasLocalPasswordVerifier())) throw new PasswordNotCheckableError();
  const isRight = await slowWrongTries(() => verifyLocalPassword(email, password));
  if (!isRight) throw new KorvelLoginAccessError('local_owner_password');
}

/**
 * Finds the session of whoever is signed in here, or has set up a business here that the cloud does not have
 * yet.
 */
async function findSession(attempt: LoginAttempt): Promise<KorvelSession> {
  const { email, password } = attempt;
  const saved = await loadVerifiedKorvelSession();
  if (saved?.email?.toLowerCase() === email) {
    await requirePassword(attempt);
    return saved;
  }
  const expired = await loadExpiredOwner(email);
  if (expired) {
    await requirePassword(attempt);
    return reopenExpiredOwner(expired);
  }
  // An owner who logs out before the cloud has their account finds it here.
  if (await loadPendingLocalAccount(email)) await enterPendingLocalWorkspace(email, password);
  const session = await loadVerifiedKorvelSession();
  if (session?.email?.toLowerCase() !== email) throw new KorvelLoginAccessError('local_owner_not_found');
  return session;
}

/** Opens what this device holds to whoever knows its password. Answers the route to show. */
export async function openOfflineSession(attempt: LoginAttempt): Promise<string> {
  const session = await findSession(attempt);
  await assertKnownAccountAllowed(session);

  await keepLoginChoices(attempt);
  // Their 30 days go on: only the cloud begins new ones.
  const { userId, businessId, branchId, role, businessVertical } = session;
  await setSelectedBusinessBranch({ userId, businessId, branchId, role, businessVertical, worksThere: true });
  await takeCashierSeat(session);
  await recordLogin(session, 'Offline login successful (cached session).');
  syncPendingLocalAccount().catch(() => undefined);
  return getKorvelLandingRoute(role);
}

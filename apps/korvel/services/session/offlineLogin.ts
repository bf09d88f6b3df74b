/*
 * Logs somebody in without the cloud, from what is saved on this device. Everything that can
 * refuse comes first: the session, the email, the password, the account's standing; the choices
 * and the workplace are stored once all of them have passed. The cashier's seat and the login
 * record follow, and the role decides the route.
 */
import {
  loadPendingLocalAccount,
  syncPendingLocalAccount,
} from '@/apps/korvel/services/workspace/ownerWorkspaceCreation';
import { setSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { clearKorvelSessionMemory } from './korvelSession';
import { assertKnownAccountAllowed, KorvelLoginAccessError } from './localAccounts';
import {
  keepLoginChoices,
  type LoginAttempt,
  recordLogin,
  routeAfterLogin,
  takeCashierSeat,
} from './loginAttempt';
import { hasLocalPasswordVerifier, verifyLocalPassword } from './offlinePassword';
import { loadVerifiedKorvelSession } from './verifiedSession';

/** This device holds nothing that a password could be compared with: no browser does. */
export class PasswordNotCheckableError extends Error {
  override name = 'PasswordNotCheckableError';
  constructor() {
    super('This device cannot check a password without the internet.');
  }
}

/** Opens the session saved on this device to whoever knows its password. Answers the route to show. */
export async function openOfflineSession(attempt: LoginAttempt): Promise<string> {
  const { email, password } = attempt;
  const [session, pending] = await Promise.all([loadVerifiedKorvelSession(), loadPendingLocalAccount()]);
  // The pending account's email may match instead, but a saved session is needed all the same.
  const isKnown = session?.email?.toLowerCase() === email || pending?.email === email;
  if (!session || !isKnown) throw new KorvelLoginAccessError('local_owner_not_found');
  // Asked apart, since verifyLocalPassword answers false both for a wrong password and for no
  // verifier at all.
  if (!(await hasLocalPasswordVerifier())) throw new PasswordNotCheckableError();
  if (!(await verifyLocalPassword(email, password))) throw new KorvelLoginAccessError('local_owner_password');
  await assertKnownAccountAllowed(session);

  await keepLoginChoices(attempt);
  const { businessId, branchId, role, businessVertical } = session;
  await setSelectedBusinessBranch({ businessId, branchId, role, businessVertical });
  clearKorvelSessionMemory();
  await takeCashierSeat(session);
  await recordLogin(session, 'Offline login successful (cached session).');
  // Not awaited: without a network this may fail, and the login goes on regardless.
  syncPendingLocalAccount().catch(() => undefined);
  return routeAfterLogin(role);
}

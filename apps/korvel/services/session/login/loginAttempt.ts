import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { setRememberMePreference } from '@/apps/korvel/services/session/accounts/localAccounts';
import type { ExpectedWorkspace } from '@/apps/korvel/services/session/accounts/workspaceReconnect';
import { cashierSeatService } from '@/apps/korvel/services/session/till/cashierSeatService';
import { leaveWorkplace } from '@/apps/korvel/services/session/workplace';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { isBiometricHardwareAvailable, setBiometricUnlockEnabled } from './biometricUnlock';

/** The entries with which a person logs in. */
export interface LoginAttempt {
  /** Trimmed and in lower case. */
  email: string;
  password: string;
  rememberMe: boolean;
  biometricUnlock: boolean;
  /** The login has to lead back to this workspace and to no other. */
  expectedWorkspace?: ExpectedWorkspace;
  /** Opened in place of the role's own first screen. */
  returnRoute?: string;
}

export async function keepLoginChoices(
  choices: Pick<LoginAttempt, 'email' | 'rememberMe' | 'biometricUnlock'>,
): Promise<void> {
  await setRememberMePreference(choices.rememberMe, choices.email);
  if (await isBiometricHardwareAvailable()) await setBiometricUnlockEnabled(choices.biometricUnlock);
}

type LoggedIn = Pick<KorvelSession, 'email'> &
  Partial<Pick<KorvelSession, 'firstName' | 'role' | 'businessId' | 'branchId'>>;

/** A full device must not keep anybody out. */
export async function recordLogin(account: LoggedIn, message: string): Promise<void> {
  const { email, firstName: name, role, businessId, branchId } = account;
  await loginActivityService
    .record({ email, name, role, businessId, branchId, status: 'success', message })
    .catch(() => undefined);
}

/** Records a failed login, with the reference that the person may read out to support. */
export async function recordFailedLogin(
  email: string | undefined,
  error: UserFacingError,
  status: 'failed' | 'blocked',
): Promise<void> {
  const { title, errorReferenceId } = error;
  const message = errorReferenceId ? `${title} Reference: ${errorReferenceId}` : title;
  await loginActivityService.record({ email, status, message }).catch(() => undefined);
}

/**
 * Sends what somebody had sold before they were let go, and their phone could not send when it heard of that.
 */
export async function sendWhatIsLeft(): Promise<void> {
  await import('@/apps/korvel/services/session/till/handInWhatIsLeft')
    .then(({ handInWhatIsLeft }) => handInWhatIsLeft())
    .catch(() => undefined);
}

/** Turns away somebody whom the cloud still knows, and who works here no more. */
export async function turnAway(): Promise<void> {
  await sendWhatIsLeft();
  await leaveWorkplace();
}

/** A cashier who logs in takes the till of the branch. */
export async function takeCashierSeat(session: KorvelSession): Promise<void> {
  if (session.role !== 'cashier') return;
  const name = session.firstName || session.email?.split('@')[0] || 'Cashier';
  await cashierSeatService.reserve(session, name);
}
